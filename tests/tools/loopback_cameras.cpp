#include <QCommandLineParser>
#include <QGuiApplication>
#include <QTextStream>

#include "support/loopback_camera.h"

/// Starts cameras on this computer, for trying the program by hand. Ends with Ctrl+C.
int main(int argc, char** argv) {
    using namespace Qt::StringLiterals;
    using vardex::LoopbackCamera;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);

    QCommandLineParser arguments;
    arguments.setApplicationDescription(
        u"Cameras on 127.0.0.1. To make one misbehave, open its address /fault/NAME, NAME being\n"
        u"slow, half, garbage, huge, silence, close or password; /fault/none mends it."_s);
    arguments.addHelpOption();
    const auto option = [&](const char* name, const char* text, const char* standard) {
        arguments.addOption({QString::fromLatin1(name), QString::fromLatin1(text),
                             QString::fromLatin1(name), QString::fromLatin1(standard)});
    };
    option("count", "How many cameras.", "1");
    option("port", "Port of the first; the others follow.", "8001");
    option("size", "Width x height.", "640x480");
    option("rate", "Pictures a second.", "10");
    option("noise", "Of their sensors, 0 to 255.", "0");
    option("user", "Asks for this user.", "");
    option("password", "And this password.", "");
    arguments.process(application);

    const QStringList size = arguments.value(u"size"_s).split(u'x');
    std::vector<std::unique_ptr<LoopbackCamera>> cameras;
    QTextStream out(stdout);
    for (int i = 0; i < arguments.value(u"count"_s).toInt(); ++i) {
        LoopbackCamera::Options options;
        options.width = std::max(16, size.value(0).toInt());
        options.height = std::max(16, size.value(1).toInt());
        options.picturesPerSecond = arguments.value(u"rate"_s).toInt();
        options.port = arguments.value(u"port"_s).toInt() + i;
        options.noise = arguments.value(u"noise"_s).toInt();
        options.user = arguments.value(u"user"_s);
        options.password = arguments.value(u"password"_s);
        options.ground = QColor::fromHsv(i * 67 % 360, 90, 130);
        cameras.push_back(std::make_unique<LoopbackCamera>(options));
        out << cameras.back()->streamUrl() << "   " << cameras.back()->pictureUrl() << Qt::endl;
    }
    return QGuiApplication::exec();
}
