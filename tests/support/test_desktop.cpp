#include "support/test_desktop.h"

#include <QRegularExpression>
#include <algorithm>

#include "support/screen_text.h"
#include "support/wait_until.h"

namespace vardex {

TestDesktop::TestDesktop(QSize size) : screen_(size) {
    if (!screen_.isThere()) return;
    // Every desktop has a locale. Without one, windows are only found by titles in Latin letters.
    if (qEnvironmentVariableIsEmpty("LANG")) qputenv("LANG", "C.UTF-8");
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"HOME"_s, home_.path());
    windowManager_.setProcessEnvironment(environment);
    windowManager_.setStandardErrorFile(QProcess::nullDevice());
    windowManager_.start(u"icewm"_s, StringList());
    isThere_ = waitUntil([this] { return !use(u"get_num_desktops"_s).isEmpty(); });
}

TestDesktop::~TestDesktop() {
    windowManager_.terminate();
    windowManager_.waitForFinished(5000);
}

String TestDesktop::run(const StringList& arguments) const {
    QProcess tool;
    do {  // again if another window vanished while it searched
        tool.start(u"xdotool"_s, arguments);
        tool.waitForFinished(10000);
    } while (tool.readAllStandardError().contains("BadWindow"));
    return String::fromUtf8(tool.readAllStandardOutput()).trimmed();
}

String TestDesktop::use(const String& commands) const { return run(commands.split(u' ')); }

namespace {
std::vector<QRect> placesIn(const String& answer) {
    std::vector<QRect> places;
    static const QRegularExpression place(u"X=(-?\\d+)\nY=(-?\\d+)\nWIDTH=(\\d+)\nHEIGHT=(\\d+)"_s);
    for (auto all = place.globalMatch(answer); all.hasNext();) {
        const QRegularExpressionMatch one = all.next();
        const auto number = [&one](int i) { return one.captured(i).toInt(); };
        places.emplace_back(number(1), number(2), number(3), number(4));
    }
    return places;
}
}  // namespace

std::vector<QRect> TestDesktop::windows(const String& by, const String& pattern) const {
    return placesIn(run({u"search"_s, u"--onlyvisible"_s, by, u'^' + pattern + u'$',
                         u"getwindowgeometry"_s, u"--shell"_s, u"%@"_s}));
}

QRect TestDesktop::window(const String& title) const {
    const std::vector<QRect> found = windows(u"--name"_s, title);
    return found.empty() ? QRect() : found.front();
}

std::size_t TestDesktop::windowCount(const String& program) const {
    return windows(u"--class"_s, program).size();
}

QRect TestDesktop::activePlace() const {
    const std::vector<QRect> found = placesIn(use(u"getactivewindow getwindowgeometry --shell"_s));
    return found.empty() ? QRect() : found.front();
}

QRect TestDesktop::icon(const String& program) const {
    constexpr int kLargest = 32;
    for (const QRect& place : windows(u"--class"_s, program))
        if (place.height() > 1 && place.height() <= kLargest) return place;
    return {};
}

void TestDesktop::click(QPoint place, int button) const {
    use(u"mousemove %1 %2 click %3"_s.arg(place.x()).arg(place.y()).arg(button));
}

void TestDesktop::doubleClick(QPoint place) const {
    use(u"mousemove %1 %2 click --repeat 2 --delay 50 1"_s.arg(place.x()).arg(place.y()));
}

QRect TestDesktop::findText(const String& text) const {
    QRect found;
    waitUntil([&] {
        found = vardex::findText(screen_.picture(), text, activePlace());
        return !found.isEmpty();
    });
    return found;
}

bool TestDesktop::clickText(const String& text) const {
    const QRect found = findText(text);
    if (!found.isEmpty()) click(found.center());
    return !found.isEmpty();
}

bool TestDesktop::dragUntil(QPoint from, QPoint to, const std::function<bool()>& condition) const {
    use(u"mousemove %1 %2 mousedown 1"_s.arg(from.x()).arg(from.y()));
    constexpr int kSteps = 5;
    int step = 0;
    const QPoint way = to - from, onward(std::clamp(way.x(), -1, 1), std::clamp(way.y(), -1, 1));
    const bool happened = waitUntil([&] {
        // Slowly on at the end: the window manager may take over the mouse late.
        ++step;
        const QPoint place =
            from + way * std::min(step, kSteps) / kSteps + onward * std::max(step - kSteps, 0);
        use(u"mousemove %1 %2"_s.arg(place.x()).arg(place.y()));
        return step >= kSteps && condition();
    });
    use(u"mouseup 1"_s);
    return happened;
}

}  // namespace vardex
