#include "webserver/choices.h"

#include "texts/web_page_texts.h"
#include "webserver/html.h"

namespace vardex::Choices {

namespace {
String choice(int value, int selected, const String& caption) {
    return Html::option(String::number(value), value == selected, caption);
}
String twoDigits(int count, int selected) {
    String options;
    for (int value = 0; value < count; ++value)
        options += Html::option(String::number(value).rightJustified(2, u'0'), value == selected);
    return options;
}
String percent(int value) { return String::number(value) + u'%'; }
}  // namespace

String hours(int selected) { return twoDigits(24, selected); }
String minutes(int selected) { return twoDigits(60, selected); }

String pageSizes(int selected) {
    String options;
    for (int value = 5; value <= 100; value += 5) options += choice(value, selected, {});
    return options;
}

String qualities(int selected) {
    String options;
    for (const int value : {1, 5, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100})
        options += choice(value, selected, percent(value));
    return options;
}

String sizes(int selected) {
    String options;
    for (int value = 10; value <= 100; value += 10)
        options += choice(value, selected, percent(value));
    for (const int pixels : {50, 100, 200, 300, 400})
        options += choice(-pixels, selected, WebPageTexts::fitSize(String::number(pixels)));
    return options;
}

String intervals(int selected) {
    String options;
    for (const int value : {50, 100, 200, 333, 1000})
        options += choice(value, selected, String::number(1000 / value));
    return options;
}

}  // namespace vardex::Choices
