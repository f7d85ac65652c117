#include "settings/image_settings.h"

namespace vardex {

MarkSettings makeDateMark(const String& text, int x, int y, std::uint32_t flags) {
    MarkSettings item;
    item.ensureDefault();
    item.setName(u"stamp"_s);
    item.setKind(MarkKinds::dateTime);
    item.setText(text);
    item.setFont(standardFont);
    item.setFontSize(10);
    item.setX(x);
    item.setY(y);
    item.setTextColor(0xFFFFFF);
    item.setColor(0x320000);
    item.setFlags(flags);
    return item;
}

}  // namespace vardex
