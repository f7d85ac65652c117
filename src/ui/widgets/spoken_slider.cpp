#include "ui/widgets/spoken_slider.h"

#include <QAccessibleWidget>
#include <QRegularExpression>
#include <cmath>

namespace vardex {

namespace {

class SliderInterface : public QAccessibleWidget, public QAccessibleValueInterface {
public:
    explicit SliderInterface(SpokenSlider* slider)
        : QAccessibleWidget(slider, QAccessible::Slider), slider_(*slider) {}

    void* interface_cast(QAccessible::InterfaceType type) override {
        return type == QAccessible::ValueInterface ? static_cast<QAccessibleValueInterface*>(this)
                                                   : QAccessibleWidget::interface_cast(type);
    }
    QString text(QAccessible::Text kind) const override {
        // Screen readers that take the value from currentValue(), a mere number, learn its unit
        // from the description.
        const bool isValue = kind == QAccessible::Value || kind == QAccessible::Description;
        return isValue && slider_.words ? slider_.words(slider_.value())
                                        : QAccessibleWidget::text(kind);
    }

    QVariant currentValue() const override { return numberAt(slider_.value()); }
    QVariant minimumValue() const override { return numberAt(slider_.minimum()); }
    QVariant maximumValue() const override { return numberAt(slider_.maximum()); }
    QVariant minimumStepSize() const override {
        return std::abs(numberAt(slider_.minimum() + 1) - numberAt(slider_.minimum()));
    }
    void setCurrentValue(const QVariant& wanted) override {
        int nearest = slider_.minimum();
        const auto distance = [&](int place) {
            return std::abs(numberAt(place) - wanted.toDouble());
        };
        for (int place = nearest; place <= slider_.maximum(); ++place)
            if (distance(place) < distance(nearest)) nearest = place;
        slider_.setValue(nearest);
    }

private:
    /// The number in the words; 1 if there is none, as in "normal".
    double numberAt(int place) const {
        static const QRegularExpression number(u"-?\\d+([.,]\\d+)?"_s);
        if (!slider_.words) return place;
        const auto found = number.match(slider_.words(place));
        return found.hasMatch() ? found.captured().replace(u',', u'.').toDouble() : 1;
    }

    SpokenSlider& slider_;
};

QAccessibleInterface* makeInterface(const QString&, QObject* object) {
    auto* slider = dynamic_cast<SpokenSlider*>(object);
    return slider ? new SliderInterface(slider) : nullptr;
}

}  // namespace

SpokenSlider::SpokenSlider() : QSlider(Qt::Horizontal) {
    QAccessible::installFactory(makeInterface);
}

void SpokenSlider::sliderChange(SliderChange change) {
    if (change == SliderRangeChange) setPageStep(qMax(1, (maximum() - minimum()) / 10));
    QSlider::sliderChange(change);
}

}  // namespace vardex
