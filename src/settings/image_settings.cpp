#include "settings/image_settings.h"

namespace vardex {

MarkSettings makeDateMark(const String& text, int x, int y, std::uint32_t flags) {
    MarkSettings mark;
    mark.ensureDefault();
    mark.setName(firstMarkName);
    mark.setKind(MarkKinds::dateTime);
    mark.setText(text);
    mark.setFont(standardFont);
    mark.setFontSize(10);
    mark.setX(x);
    mark.setY(y);
    mark.setTextColor(0xFFFFFF);
    mark.setColor(0x320000);
    mark.setFlags(flags);
    return mark;
}

}  // namespace vardex
