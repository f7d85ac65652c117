#pragma once

#include <string_view>

#include "runtime/text.h"

/// Every word that two places must write alike: element names, keys, kinds, events, file names.
namespace vardex {

/// A text constant that costs nothing, neither at start nor when it becomes a String.
class Name {
public:
    template <std::size_t size>
    consteval Name(const char16_t (&text)[size]) : text_(text), size_(size - 1) {}

    operator String() const {  // NOLINT: a Name is a text wherever one is wanted
        return String(QStringPrivate(nullptr, const_cast<char16_t*>(text_), size_));
    }
    String operator()() const { return *this; }
    constexpr std::u16string_view view() const { return {text_, static_cast<std::size_t>(size_)}; }

private:
    const char16_t* text_;
    qsizetype size_;
};

inline bool operator==(const String& text, const Name& name) { return text == String(name); }
inline String operator+(const String& text, const Name& name) { return text + String(name); }

/// How a key's flag is written. Both forms are read everywhere.
enum class FlagForm { Word /* TRUE, FALSE */, Letter /* T, F */ };

/// The name of an attribute.
class Key : public Name {
public:
    template <std::size_t size>
    consteval Key(const char16_t (&text)[size], FlagForm form = FlagForm::Word)
        : Name(text), flagForm(form) {}

    FlagForm flagForm;
};

/// Element names of the settings document.
namespace Elements {
inline constexpr Name vardex{u"Vardex"};
inline constexpr Name model{u"Model"};
inline constexpr Name source{u"Source"};
inline constexpr Name image{u"Image"};
inline constexpr Name mark{u"Mark"};
inline constexpr Name processor{u"Processor"};
inline constexpr Name action{u"Action"};
inline constexpr Name zone{u"Zone"};
inline constexpr Name schedule{u"Schedule"};
inline constexpr Name task{u"Task"};
inline constexpr Name interface { u"Interface" };
inline constexpr Name startupOptions{u"StartupSettings"};
inline constexpr Name dialUp{u"DialUp"};
inline constexpr Name connection{u"Connection"};
inline constexpr Name ipRegistration{u"IpRegistration"};
inline constexpr Name main{u"Main"};
inline constexpr Name smsQueue{u"SmsQueue"};
inline constexpr Name webServer{u"WebServer"};
inline constexpr Name relay{u"Relay"};
inline constexpr Name discovery{u"Discovery"};
inline constexpr Name windowStates{u"WindowStates"};
/// Reserved: a named list of values inside any element, and one value of it.
inline constexpr Name list{u"List"};
inline constexpr Name listItem{u"Item"};
}  // namespace Elements

/// Children of the window-states element, one for each window that remembers something.
namespace WindowStateNames {
inline constexpr Name mainWindow{u"MainWindow"};
inline constexpr Name settingsWindow{u"SettingsWindow"};
inline constexpr Name changePassword{u"ChangePassword"};
inline constexpr Name sourcesPage{u"SourcesPage"};
inline constexpr Name dialogPlacement{u"DialogPlacement"};
inline constexpr Name archiveViewer{u"ArchiveViewer"};
inline constexpr Name archiveViewerPosition{u"ArchiveViewerPosition"};
inline constexpr Name photoPage{u"PhotoPage"};
inline constexpr Name videoPage{u"VideoPage"};
inline constexpr Name mailDefaults{u"MailDefaults"};
inline constexpr Name smsDefaults{u"SmsDefaults"};
}  // namespace WindowStateNames

/// Attribute keys, those first that most elements share. What an attribute means and how it is
/// written stands at its accessor in settings_kinds.h.
namespace Keys {
inline constexpr Key version{u"version"};
inline constexpr Key nextId{u"nextId"};
inline constexpr Key id{u"id"};
inline constexpr Key name{u"name"};
inline constexpr Key type{u"type"};
inline constexpr Key on{u"on", FlagForm::Letter};
inline constexpr Key enabled{u"enabled"};
inline constexpr Key login{u"login"};
inline constexpr Key password{u"password"};
inline constexpr Key url{u"url"};
inline constexpr Key rect{u"rect"};
inline constexpr Key path{u"path"};
inline constexpr Key interval{u"interval"};
inline constexpr Key fontSize{u"fontSize"};
inline constexpr Key text{u"text"};
inline constexpr Key x{u"x"};
inline constexpr Key y{u"y"};
inline constexpr Key flags{u"flags"};
inline constexpr Key color{u"color"};
inline constexpr Key textColor{u"textColor"};
inline constexpr Key font{u"font"};
inline constexpr Key transparency{u"transparency"};
inline constexpr Key quality{u"quality"};
inline constexpr Key rotation{u"rotation"};
inline constexpr Key scale{u"scale"};
inline constexpr Key noArchive{u"noArchive"};
inline constexpr Key mjpeg{u"mjpeg", FlagForm::Letter};
inline constexpr Key motionEndFrame{u"motionEndFrame", FlagForm::Letter};
inline constexpr Key ftpActive{u"ftpActive", FlagForm::Letter};
inline constexpr Key ftpLogin{u"ftpLogin"};
inline constexpr Key ftpPassword{u"ftpPassword"};
inline constexpr Key httpFile{u"httpFile"};
inline constexpr Key httpField{u"httpField"};
inline constexpr Key splitLength{u"splitLength"};
inline constexpr Key frameRate{u"frameRate"};
inline constexpr Key soundSource{u"soundSource"};
inline constexpr Key keepMotions{u"keepMotions"};
inline constexpr Key captureFolder{u"captureFolder"};
inline constexpr Key audioCompressor{u"audioCompressor"};
inline constexpr Key videoCompressor{u"videoCompressor"};
inline constexpr Key messageTo{u"messageTo"};
inline constexpr Key messageFrom{u"messageFrom"};
inline constexpr Key message{u"message"};
inline constexpr Key skypeTo{u"skypeTo"};
inline constexpr Key skypeText{u"skypeText"};
inline constexpr Key targets{u"targets"};
inline constexpr Key cells{u"cells"};
inline constexpr Key threshold{u"threshold"};
inline constexpr Key preAlarm{u"preAlarm"};
inline constexpr Key hold{u"hold"};
inline constexpr Key absenceOnly{u"absenceOnly"};
inline constexpr Key absence{u"absence"};
inline constexpr Key start{u"start"};
inline constexpr Key end{u"end"};
inline constexpr Key periodicity{u"periodicity"};
inline constexpr Key sourceState{u"sourceState"};
inline constexpr Key days{u"days"};
inline constexpr Key tvChannel{u"tvChannel"};
inline constexpr Key videoMode{u"videoMode"};
inline constexpr Key folder{u"folder"};
inline constexpr Key videoEncoder{u"videoEncoder"};
inline constexpr Key audioEncoder{u"audioEncoder"};
inline constexpr Key webId{u"webId"};
inline constexpr Key address{u"address"};
inline constexpr Key urls{u"urls"};
inline constexpr Key rate{u"rate"};
inline constexpr Key captureInterval{u"captureInterval"};
inline constexpr Key audioDevice{u"audioDevice"};
inline constexpr Key audioViaCable{u"audioViaCable"};
inline constexpr Key soundPreviewOff{u"soundPreviewOff"};
inline constexpr Key videoFormat{u"videoFormat"};
inline constexpr Key videoState{u"videoState"};
inline constexpr Key audioState{u"audioState"};
inline constexpr Key inputState{u"inputState"};
inline constexpr Key tunerState{u"tunerState"};
inline constexpr Key scheduled{u"scheduled"};
inline constexpr Key skipPassword{u"skipPassword"};
inline constexpr Key visible{u"visible"};
inline constexpr Key minimised{u"minimised"};
inline constexpr Key maximised{u"maximised"};
inline constexpr Key trayIcon{u"trayIcon"};
inline constexpr Key breakAfterUse{u"breakAfterUse"};
inline constexpr Key keepConnected{u"keepConnected"};
inline constexpr Key lastAddress{u"lastAddress"};
inline constexpr Key lastTime{u"lastTime"};
inline constexpr Key language{u"language"};
inline constexpr Key skin{u"skin"};
inline constexpr Key alwaysOnTop{u"alwaysOnTop"};
inline constexpr Key minimizeToTray{u"minimizeToTray"};
inline constexpr Key autorun{u"autorun", FlagForm::Letter};
inline constexpr Key hidden{u"hidden", FlagForm::Letter};
inline constexpr Key rebootOnHang{u"rebootOnHang", FlagForm::Letter};
inline constexpr Key prerun{u"prerun"};
inline constexpr Key previewLayout{u"previewLayout"};
inline constexpr Key previewRate{u"previewRate"};
inline constexpr Key noZoneFill{u"noZoneFill"};
inline constexpr Key wizardDisabled{u"wizardDisabled"};
inline constexpr Key wizardHintShown{u"wizardHintShown"};
inline constexpr Key lastFolder{u"lastFolder"};
inline constexpr Key minFreeMb{u"minFreeMb"};
inline constexpr Key maxAge{u"maxAge"};
inline constexpr Key maxAgeUnitHours{u"maxAgeUnitHours"};
inline constexpr Key maxAgeOn{u"maxAgeOn"};
inline constexpr Key maxMinutes{u"maxMinutes"};
inline constexpr Key perHour{u"perHour"};
inline constexpr Key perDay{u"perDay"};
inline constexpr Key hourStart{u"hourStart"};
inline constexpr Key periodStart{u"periodStart"};
inline constexpr Key hourCount{u"hourCount"};
inline constexpr Key periodCount{u"periodCount"};
inline constexpr Key port{u"port"};
inline constexpr Key startPage{u"startPage"};
inline constexpr Key wmlPage{u"wmlPage"};
inline constexpr Key externalUrl{u"externalUrl"};
inline constexpr Key devices{u"devices"};
inline constexpr Key cameras{u"cameras"};
inline constexpr Key plugins{u"plugins"};
}  // namespace Keys

namespace SourceKinds {
inline constexpr Name device{u"device"};
inline constexpr Name deviceInput{u"device-input"};
inline constexpr Name deviceLegacy{u"device-legacy"};
inline constexpr Name deviceStill{u"device-still"};
inline constexpr Name file{u"file"};
inline constexpr Name network{u"network"};
inline constexpr Name networkFound{u"network-found"};
inline constexpr Name networkModel{u"network-model"};
inline constexpr Name networkRotation{u"network-rotation"};
inline constexpr Name plugin{u"plugin"};
inline constexpr Name screen{u"screen"};
}  // namespace SourceKinds

namespace ProcessorKinds {
inline constexpr Name interval{u"interval"};
inline constexpr Name motion{u"motion"};
inline constexpr Name pacer{u"pacer"};
}  // namespace ProcessorKinds

namespace ActionKinds {
inline constexpr Name picture{u"picture"};
inline constexpr Name video{u"video"};
inline constexpr Name videoDevice{u"video-device"};
inline constexpr Name pictureWeb{u"picture-web"};
inline constexpr Name uploadFtp{u"upload-ftp"};
inline constexpr Name uploadHttp{u"upload-http"};
inline constexpr Name sendMail{u"send-mail"};
inline constexpr Name sendSms{u"send-sms"};
inline constexpr Name sendNetwork{u"send-network"};
inline constexpr Name sendSkype{u"send-skype"};
inline constexpr Name runProgram{u"run-program"};
inline constexpr Name playMedia{u"play-media"};
inline constexpr Name showWindow{u"show-window"};
inline constexpr Name stamp{u"stamp"};
}  // namespace ActionKinds

namespace MarkKinds {
inline constexpr Name text{u"text"};
inline constexpr Name dateTime{u"datetime"};
inline constexpr Name picture{u"picture"};
}  // namespace MarkKinds

namespace Periodicities {
inline constexpr Name never{u"never"};
inline constexpr Name once{u"once"};
inline constexpr Name daily{u"daily"};
inline constexpr Name weekly{u"weekly"};
}  // namespace Periodicities

/// What a schedule's task makes of its source.
namespace SourceStates {
inline constexpr Name unchanged{u"unchanged"};
inline constexpr Name preview{u"preview"};
inline constexpr Name interval{u"interval"};
inline constexpr Name motion{u"motion"};
inline constexpr Name off{u"off"};
}  // namespace SourceStates

namespace Languages {
inline constexpr Name english{u"English"};
inline constexpr Name russian{u"Russian"};
}  // namespace Languages

/// Names of queued events.
namespace Events {
inline constexpr Name captureDriverHang{u"capture-driver-hang"};
inline constexpr Name driverNotice{u"driver-notice"};
inline constexpr Name diskFull{u"disk-full"};
inline constexpr Name diskOk{u"disk-ok"};
}  // namespace Events

/// What the instances of the program call each other by.
namespace Instances {
inline constexpr Name window{u"window-instance"};
inline constexpr Name service{u"service-instance"};
/// Held by the one that runs the sources and writes the data folder.
inline constexpr Name worker{u"worker"};
inline constexpr Name signalShowWindow{u"show-window"};
inline constexpr Name signalWindowEnded{u"window-ended"};
inline constexpr Name signalWindowStarted{u"window-started"};
inline constexpr Name signalServiceQuit{u"service-quit"};
}  // namespace Instances

namespace CommandLine {
inline constexpr Name service{u"--service"};
inline constexpr Name installService{u"--install-service"};
inline constexpr Name disableService{u"--disable-service"};
inline constexpr Name uninstallService{u"--uninstall-service"};
inline constexpr Name debugLog{u"--debug-log"};
inline constexpr Name hidden{u"--hidden"};
inline constexpr Name show{u"--show"};
inline constexpr Name dataDir{u"--data-dir"};
inline constexpr Name wait{u"wait"};
inline constexpr Name serviceName{u"vardex"};
inline constexpr Name serviceDisplayName{u"Vardex"};
}  // namespace CommandLine

/// Files and folders below the data folder.
namespace FileNames {
inline constexpr Name settings{u"settings.vxp"};
inline constexpr Name settingsBackup{u"settings.bak"};
inline constexpr Name defaultSettings{u"default-settings.xml"};
inline constexpr Name localKey{u"local.key"};
inline constexpr Name keyStore{u"keystore.bin"};
inline constexpr Name log{u"vardex.log"};
inline constexpr Name firstLogin{u"first-login.txt"};
inline constexpr Name update{u"update.vxp"};
inline constexpr Name offer{u"offer.vxp"};
inline constexpr Name installed{u"installed.vxp"};
inline constexpr Name tables{u"tables"};
inline constexpr Name web{u"web"};
inline constexpr Name templates{u"templates"};
inline constexpr Name skins{u"skins"};
inline constexpr Name skinLayout{u"layout.xml"};
inline constexpr Name plugins{u"plugins"};
inline constexpr Name sounds{u"sounds"};
inline constexpr Name help{u"help"};
inline constexpr Name archive{u"archive"};
/// The two trees of the archive, and the two folders of a source in each.
inline constexpr Name continuous{u"continuous"};
inline constexpr Name motion{u"motion"};
inline constexpr Name video{u"video"};
inline constexpr Name photo{u"photo"};
}  // namespace FileNames

namespace Extensions {
inline constexpr Name picture{u".jpg"};
inline constexpr Name motionPicture{u".mjpg"};
inline constexpr Name video{u"ogv"};
inline constexpr Name deviceVideo{u"mkv"};
}  // namespace Extensions

/// Separators and fixed texts that are stored, or compared with what is stored. Never translated.
namespace Marks {
/// "Name (suffix)": hub addresses, found cameras, captions of sources that are off.
inline constexpr Name bracketOpen{u" ("};
inline constexpr Name bracketClose{u")"};
/// Tells devices of the same name apart: "Camera #2".
inline constexpr Name sameNameNumber{u" #"};
inline constexpr Name archiveKey{u"¦"};
inline constexpr Name cameraKey{u" | "};
inline constexpr Name windowCaption{u" - "};
inline constexpr Name quickRecording{u"Quick recording"};
inline constexpr Name scheduledRecording{u"Scheduled recording"};
inline constexpr Name standardFont{u"DejaVu Sans"};
inline constexpr Name temporaryFile{u".new-"};
}  // namespace Marks

/// What users write into paths and commands. A file name's date and time stand in braces, too:
/// {y m d h i s n}, in any arrangement.
namespace Placeholders {
inline constexpr Name counter{u"{#"};  ///< followed by "1-20}"
// For the run-program destination, each as one argument:
inline constexpr Name picture{u"{picture}"};  ///< path of the picture in the archive
inline constexpr Name motion{u"{motion}"};    ///< 0 at the start, then milliseconds, then motionEnd
inline constexpr Name time{u"{time}"};
inline constexpr Name source{u"{source}"};
inline constexpr Name motionEnd{u"end"};
inline constexpr Name noMotion{u"none"};
inline constexpr Name noSource{u"?"};
}  // namespace Placeholders

/// Commands of menus and skin buttons.
namespace Commands {
inline constexpr Name sourceOff{u"source-off"};
inline constexpr Name sourceOn{u"source-on"};
inline constexpr Name sourceSchedule{u"source-schedule"};
inline constexpr Name sourceSettings{u"source-settings"};
inline constexpr Name pictureSaveAs{u"picture-save-as"};
inline constexpr Name pictureSave{u"picture-save"};
inline constexpr Name recordStart{u"record-start"};
inline constexpr Name recordStop{u"record-stop"};
inline constexpr Name sourceTuner{u"source-tuner"};
inline constexpr Name sourceDevice{u"source-device"};
inline constexpr Name allOff{u"all-off"};
inline constexpr Name allOn{u"all-on"};
inline constexpr Name resume30s{u"resume-30s"};
inline constexpr Name resume5min{u"resume-5min"};
inline constexpr Name sms{u"sms"};
inline constexpr Name puzzle{u"puzzle"};
inline constexpr Name wizard{u"wizard"};
inline constexpr Name separator{u"-"};
inline constexpr Name settings{u"settings"};
inline constexpr Name archive{u"archive"};
inline constexpr Name about{u"about"};
inline constexpr Name help{u"help"};
inline constexpr Name previous{u"previous"};
inline constexpr Name next{u"next"};
inline constexpr Name minimise{u"minimise"};
inline constexpr Name maximise{u"maximise"};
inline constexpr Name restore{u"restore"};
inline constexpr Name close{u"close"};
}  // namespace Commands

}  // namespace vardex
