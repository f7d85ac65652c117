#include <gtest/gtest.h>

#include <QApplication>
#include <cstdarg>

#include "runtime/paths.h"
#include "runtime/thread.h"
#include "texts/language.h"

#ifdef __SANITIZE_THREAD__
/// The libraries are not built for the thread sanitizer: it sees their memory, but not the atomics
/// that guard it.
extern "C" const char* __tsan_default_options() {  // NOLINT: its name is given
    return "ignore_noninstrumented_modules=1:die_after_fork=0";
}

/// Qt starts programs by a child that shares our memory until it becomes the other program. The
/// sanitizer's own clone() takes it for a split-off process, and from then on sees no lock of the
/// thread that called.
extern "C" int __clone(int (*function)(void*), void* stack, int flags, void* argument, ...);
extern "C" int clone(int (*function)(void*), void* stack, int flags, void* argument, ...) noexcept {
    va_list more;
    va_start(more, argument);
    void* const parent = va_arg(more, void*);
    void* const storage = va_arg(more, void*);
    void* const child = va_arg(more, void*);
    va_end(more);
    return __clone(function, stack, flags, argument, parent, storage, child);
}
#endif

/// A test that speaks another language leaves it behind.
struct EnglishFirst : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        vardex::UiText::loadLanguage(vardex::Languages::english);
    }
};

/// Every test program runs with a Qt application on a small screen that nobody sees, in English,
/// and with a data folder of its own that goes with it. Every service that the program knows by
/// itself is on this computer, so that no click in a test reaches anybody else.
int main(int argc, char** argv) {
    using namespace Qt::StringLiterals;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) {
        qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" VARDEX_SMALL_SCREEN);
    }
    qputenv("VARDEX_SERVICES", VARDEX_TEST_SERVICES);
    testing::InitGoogleTest(&argc, argv);
    const QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    vardex::Paths::setData(vardex::Paths::temporary() + u"/data"_s);
    testing::UnitTest::GetInstance()->listeners().Append(new EnglishFirst);
    const int result = RUN_ALL_TESTS();
    vardex::Background::drain(std::chrono::seconds(10));
    return result;
}
