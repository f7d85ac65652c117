#include "ui/destinationdialogs/interval_field.h"

#include <limits>

#include "texts/destination_editor.h"
#include "texts/intervals.h"
#include "ui/widgets/form.h"
#include "ui/widgets/translated.h"

namespace vardex {

IntervalField::IntervalField()
    : count_(spinBox(0, std::numeric_limits<int>::max())),
      unit_(comboBox(IntervalUnitTexts::names)) {
    setSpokenName(unit_, DestinationEditorTexts::intervalUnit);
    QLayout* row = hbox({count_, unit_, LayoutItem::space()});
    row->setContentsMargins({});
    setLayout(row);
    setFocusProxy(count_);
}

std::uint32_t IntervalField::milliseconds() const {
    return Interval{static_cast<std::uint32_t>(count_->value()), unit_->currentIndex()}
        .milliseconds();
}

void IntervalField::setMilliseconds(std::uint32_t interval) {
    const Interval parts = Interval::of(interval);
    count_->setValue(static_cast<int>(parts.count));
    unit_->setCurrentIndex(parts.unit);
}

void IntervalField::addTo(Fields& fields, const Key& key) {
    fields.add(
        key, [this] { return String::number(milliseconds()); },
        [this](const String& text) { setMilliseconds(toUnsigned(text)); });
}

}  // namespace vardex
