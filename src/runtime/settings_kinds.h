#pragma once

#include "runtime/datetime.h"
#include "runtime/settings.h"

/// The typed handles of the settings document: what an element holds, and in which form.
namespace vardex {

/// A text, date or picture drawn over frames. `kind` is one of MarkKinds.
class MarkingItemSettings : public Kind<Elements::mark> {
public:
    using Kind::Kind;
    /// The text, the date pattern or the picture's path.
    String markText() const { return attribute(Keys::text); }
    void setText(const String& value) { setAttribute(Keys::text, value); }
    std::int32_t markX() const { return number(Keys::x); }
    void setX(std::int32_t value) { setNumber(Keys::x, value); }
    std::int32_t markY() const { return number(Keys::y); }
    void setY(std::int32_t value) { setNumber(Keys::y, value); }
    /// 16: x counts from the right edge, 1: y from the bottom.
    std::uint32_t markFlags() const { return toUnsigned(attribute(Keys::flags)); }
    void setFlags(std::uint32_t value) { setNumber(Keys::flags, value); }
    /// The box, 0x00BBGGRR.
    std::uint32_t markColor() const { return toUnsigned(attribute(Keys::color)); }
    void setColor(std::uint32_t value) { setNumber(Keys::color, value); }
    /// 0x00BBGGRR
    std::uint32_t markTextColor() const { return toUnsigned(attribute(Keys::textColor)); }
    void setTextColor(std::uint32_t value) { setNumber(Keys::textColor, value); }
    String markFontName() const { return attribute(Keys::font); }
    void setFontName(const String& value) { setAttribute(Keys::font, value); }
    /// Points; drawn with at least 8.
    std::uint32_t markFontSize() const { return toUnsigned(attribute(Keys::fontSize)); }
    void setFontSize(std::uint32_t value) { setNumber(Keys::fontSize, value); }
    /// Percent.
    std::uint32_t markTransparency() const { return toUnsigned(attribute(Keys::transparency)); }
    void setTransparency(std::uint32_t value) { setNumber(Keys::transparency, value); }
};

/// How the pictures of a source or an action are finished.
class ImageSettings : public Kind<Elements::image> {
public:
    using Kind::Kind;
    /// Percent; 0 counts as 75.
    std::int32_t quality() const { return number(Keys::quality); }
    void setQuality(std::int32_t value) { setNumber(Keys::quality, value); }
    /// Degrees.
    std::int32_t rotationAngle() const { return number(Keys::rotation); }
    void setRotationAngle(std::int32_t value) { setNumber(Keys::rotation, value); }
    /// 0 and 100: as it is.
    std::int32_t rescalePercent() const { return number(Keys::scale); }
    void setRescalePercent(std::int32_t value) { setNumber(Keys::scale, value); }
    std::vector<MarkingItemSettings> markingItems() const {
        return childrenOf<MarkingItemSettings>(*this);
    }
};

/// A destination. `kind` is one of ActionKinds; which attributes count depends on it.
class ActionSettings : public Kind<Elements::action> {
public:
    using Kind::Kind;
    /// Milliseconds between pictures; below 30 counts as 30.
    std::uint32_t interval() const { return toUnsigned(attribute(Keys::interval)); }
    void setInterval(std::uint32_t value) { setNumber(Keys::interval, value); }
    /// The target: a path template, an address, a command, a media file, a recording folder.
    String path() const { return attribute(Keys::path); }
    void setPath(const String& value) { setAttribute(Keys::path, value); }
    /// On: pictures do not go into the photo archive as well.
    bool noArchive() const { return flag(Keys::noArchive); }
    void setNoArchive(bool value) { setFlag(Keys::noArchive, value); }
    /// Picture folder: one growing file instead of single pictures.
    bool mjpeg() const { return isTrueFlag(attribute(Keys::mjpeg)); }
    void setMjpeg(bool value) { setAttribute(Keys::mjpeg, flagText(value)); }
    /// "F": the frame that ends a motion is dropped.
    String motionEndFrame() const { return attribute(Keys::motionEndFrame); }
    void setMotionEndFrame(const String& value) { setAttribute(Keys::motionEndFrame, value); }
    bool ftpActive() const { return isTrueFlag(attribute(Keys::ftpActive)); }
    void setFtpActive(bool value) { setAttribute(Keys::ftpActive, flagText(value)); }
    String ftpLogin() const { return attribute(Keys::ftpLogin); }
    void setFtpLogin(const String& value) { setAttribute(Keys::ftpLogin, value); }
    String ftpPassword() const { return attribute(Keys::ftpPassword); }
    void setFtpPassword(const String& value) { setAttribute(Keys::ftpPassword, value); }
    String httpFile() const { return attribute(Keys::httpFile); }
    void setHttpFile(const String& value) { setAttribute(Keys::httpFile, value); }
    String httpField() const { return attribute(Keys::httpField); }
    void setHttpField(const String& value) { setAttribute(Keys::httpField, value); }
    /// Index of the choice of file lengths.
    std::int32_t splitLength() const { return number(Keys::splitLength); }
    void setSplitLength(std::int32_t value) { setNumber(Keys::splitLength, value); }
    /// Frames a second; 0 counts as 10.
    std::int32_t frameRate() const { return number(Keys::frameRate); }
    void setFrameRate(std::int32_t value) { setNumber(Keys::frameRate, value); }
    /// Name of a sound input; empty: no sound.
    String soundSource() const { return attribute(Keys::soundSource); }
    void setSoundSource(const String& value) { setAttribute(Keys::soundSource, value); }
    /// One file for many motions, with pauses, instead of one file each.
    bool keepMotions() const { return flag(Keys::keepMotions); }
    void setKeepMotions(bool value) { setFlag(Keys::keepMotions, value); }
    /// Folder of recordings that the schedule starts.
    String captureFolder() const { return attribute(Keys::captureFolder); }
    void setCaptureFolder(const String& value) { setAttribute(Keys::captureFolder, value); }
    String audioCompressor() const { return attribute(Keys::audioCompressor); }
    void setAudioCompressor(const String& value) { setAttribute(Keys::audioCompressor, value); }
    String videoCompressor() const { return attribute(Keys::videoCompressor); }
    void setVideoCompressor(const String& value) { setAttribute(Keys::videoCompressor, value); }
    String messageTo() const { return attribute(Keys::messageTo); }
    void setMessageTo(const String& value) { setAttribute(Keys::messageTo, value); }
    String messageFrom() const { return attribute(Keys::messageFrom); }
    void setMessageFrom(const String& value) { setAttribute(Keys::messageFrom, value); }
    String message() const { return attribute(Keys::message); }
    void setMessage(const String& value) { setAttribute(Keys::message, value); }
    String skypeTo() const { return attribute(Keys::skypeTo); }
    void setSkypeTo(const String& value) { setAttribute(Keys::skypeTo, value); }
    String skypeText() const { return attribute(Keys::skypeText); }
    void setSkypeText(const String& value) { setAttribute(Keys::skypeText, value); }
    ImageSettings imageSettings() const { return childOf<ImageSettings>(*this); }
};

/// A motion zone. One without a name never reports.
class ZoneSettings : public Kind<Elements::zone> {
public:
    using Kind::Kind;
    /// In pixels of the frame.
    RectText rect() const { return parseRect(attribute(Keys::rect)); }
    void setRect(const RectText& value) { setAttribute(Keys::rect, formatRectText(value)); }
    /// Ids of the detector's actions that the zone addresses.
    std::vector<std::uint32_t> zoneTargetIds() const {
        return parseIdText(attribute(Keys::targets));
    }
    void setZoneTargetIds(const std::vector<std::uint32_t>& value) {
        setAttribute(Keys::targets, formatIds(value));
    }
    /// Indices of the cells that count; none: the whole rectangle.
    std::vector<std::uint32_t> zoneCellMask() const { return parseIdText(attribute(Keys::cells)); }
    void setZoneCellMask(const std::vector<std::uint32_t>& value) {
        setAttribute(Keys::cells, formatIds(value));
    }
    /// 0 to 240.
    std::int32_t zoneThreshold() const { return number(Keys::threshold); }
    void setZoneThreshold(std::int32_t value) { setNumber(Keys::threshold, value); }
    std::int32_t zonePreAlarmSeconds() const { return number(Keys::preAlarm); }
    void setZonePreAlarmSeconds(std::int32_t value) { setNumber(Keys::preAlarm, value); }
    /// At least 1 in use.
    std::int32_t zoneHoldSeconds() const { return number(Keys::hold); }
    void setZoneHoldSeconds(std::int32_t value) { setNumber(Keys::hold, value); }
    /// Reports only when nothing moved for the time below.
    bool absenceOnly() const { return flag(Keys::absenceOnly); }
    void setAbsenceOnly(bool value) { setFlag(Keys::absenceOnly, value); }
    std::int32_t absenceSeconds() const { return number(Keys::absence); }
    void setAbsenceSeconds(std::int32_t value) { setNumber(Keys::absence, value); }
};

/// What decides which frames of a source go where. `kind` is one of ProcessorKinds; a source
/// has one of each, and exactly one is on.
class ProcessorSettings : public Kind<Elements::processor> {
public:
    using Kind::Kind;
    std::vector<ActionSettings> actions() const { return childrenOf<ActionSettings>(*this); }
    std::vector<ZoneSettings> zones() const { return childrenOf<ZoneSettings>(*this); }
};

/// One entry of a source's schedule.
class TaskSettings : public Kind<Elements::task> {
public:
    using Kind::Kind;
    DateTime start() const { return DateTime::parse(attribute(Keys::start)); }
    void setStart(DateTime value) { setAttribute(Keys::start, value.format()); }
    DateTime end() const { return DateTime::parse(attribute(Keys::end)); }
    void setEnd(DateTime value) { setAttribute(Keys::end, value.format()); }
    /// One of Periodicities.
    String periodicity() const { return attribute(Keys::periodicity); }
    void setPeriodicity(const String& value) { setAttribute(Keys::periodicity, value); }
    /// One of SourceStates.
    String sourceState() const { return attribute(Keys::sourceState); }
    void setSourceState(const String& value) { setAttribute(Keys::sourceState, value); }
    /// Bit 0 is Monday.
    std::int32_t days() const { return number(Keys::days); }
    void setDays(std::int32_t value) { setNumber(Keys::days, value); }
    std::int32_t tvChannel() const { return number(Keys::tvChannel); }
    void setTvChannel(std::int32_t value) { setNumber(Keys::tvChannel, value); }
    /// 0 to 2; above 0 the source is recorded.
    std::int32_t videoMode() const { return number(Keys::videoMode); }
    void setVideoMode(std::int32_t value) { setNumber(Keys::videoMode, value); }
    String folder() const { return attribute(Keys::folder); }
    void setFolder(const String& value) { setAttribute(Keys::folder, value); }
    String videoEncoder() const { return attribute(Keys::videoEncoder); }
    void setVideoEncoder(const String& value) { setAttribute(Keys::videoEncoder, value); }
    String audioEncoder() const { return attribute(Keys::audioEncoder); }
    void setAudioEncoder(const String& value) { setAttribute(Keys::audioEncoder, value); }
};

class ScheduleSettings : public Kind<Elements::schedule> {
public:
    using Kind::Kind;
    std::vector<TaskSettings> tasks() const { return childrenOf<TaskSettings>(*this); }
};

/// A source. `kind` is one of SourceKinds.
class SourceSettings : public Kind<Elements::source> {
public:
    using Kind::Kind;
    /// Its number in web addresses, which survives when editing gives it a new id.
    std::uint32_t webId() const { return toUnsigned(attribute(Keys::webId)); }
    void setWebId(std::uint32_t value) { setNumber(Keys::webId, value); }
    /// A device's name, a file, an address, a plug-in's source: whatever the kind captures.
    String sourceAddress() const { return attribute(Keys::address); }
    void setSourceAddress(const String& value) { setAttribute(Keys::address, value); }
    /// Addresses, one a line.
    String sourceUrlList() const { return attribute(Keys::urls); }
    void setSourceUrlList(const String& value) { setAttribute(Keys::urls, value); }
    /// Index of the rate choice; for a board's input the milliseconds.
    std::int32_t rate() const { return number(Keys::rate); }
    void setRate(std::int32_t value) { setNumber(Keys::rate, value); }
    /// Milliseconds, as written; see captureInterval().
    String captureIntervalMs() const { return attribute(Keys::captureInterval); }
    void setCaptureIntervalMs(const String& value) { setAttribute(Keys::captureInterval, value); }
    String audioDevice() const { return attribute(Keys::audioDevice); }
    void setAudioDevice(const String& value) { setAttribute(Keys::audioDevice, value); }
    bool audioViaCable() const { return flag(Keys::audioViaCable); }
    void setAudioViaCable(bool value) { setFlag(Keys::audioViaCable, value); }
    bool soundPreviewDisabled() const { return flag(Keys::soundPreviewOff); }
    void setSoundPreviewDisabled(bool value) { setFlag(Keys::soundPreviewOff, value); }
    std::int32_t videoFormatIndex() const { return number(Keys::videoFormat); }
    void setVideoFormatIndex(std::int32_t value) { setNumber(Keys::videoFormat, value); }
    std::int32_t tvChannel() const { return number(Keys::tvChannel); }
    void setTvChannel(std::int32_t value) { setNumber(Keys::tvChannel, value); }
    /// Saved device controls, "id=value;" each. So are the next three.
    String videoState() const { return attribute(Keys::videoState); }
    void setVideoState(const String& value) { setAttribute(Keys::videoState, value); }
    String audioState() const { return attribute(Keys::audioState); }
    void setAudioState(const String& value) { setAttribute(Keys::audioState, value); }
    String inputState() const { return attribute(Keys::inputState); }
    void setInputState(const String& value) { setAttribute(Keys::inputState, value); }
    String tunerState() const { return attribute(Keys::tunerState); }
    void setTunerState(const String& value) { setAttribute(Keys::tunerState, value); }
    /// Set by the schedule in its own copy only.
    bool scheduled() const { return flag(Keys::scheduled); }
    void setScheduled(bool value) { setFlag(Keys::scheduled, value); }
    /// The text may hold a negative 32-bit number, which means a very long interval.
    std::uint32_t captureInterval() const { return toUnsigned(captureIntervalMs()); }
    ImageSettings imageSettings() const { return childOf<ImageSettings>(*this); }
    std::vector<ProcessorSettings> processors() const {
        return childrenOf<ProcessorSettings>(*this);
    }
    ScheduleSettings schedule() const { return childOf<ScheduleSettings>(*this); }
};

/// All sources: the part that the user's Cancel restores.
class ModelSettings : public Kind<Elements::model> {
public:
    using Kind::Kind;
    std::vector<SourceSettings> sources() const { return childrenOf<SourceSettings>(*this); }
};

/// How the program comes up after a restart of its own.
class StartupSettings : public Kind<Elements::startupOptions> {
public:
    using Kind::Kind;
    bool skipStartupPassword() const { return flag(Keys::skipPassword); }
    void setSkipStartupPassword(bool value) { setFlag(Keys::skipPassword, value); }
    bool visible() const { return flag(Keys::visible); }
    void setVisible(bool value) { setFlag(Keys::visible, value); }
    bool minimised() const { return flag(Keys::minimised); }
    void setMinimised(bool value) { setFlag(Keys::minimised, value); }
    bool trayIcon() const { return flag(Keys::trayIcon); }
    void setTrayIcon(bool value) { setFlag(Keys::trayIcon, value); }
};

/// A dial-up entry.
class ConnectionSettings : public Kind<Elements::connection> {
public:
    using Kind::Kind;
    String login() const { return attribute(Keys::login); }
    void setLogin(const String& value) { setAttribute(Keys::login, value); }
    String password() const { return attribute(Keys::password); }
    void setPassword(const String& value) { setAttribute(Keys::password, value); }
};

class DialupSettings : public Kind<Elements::dialUp> {
public:
    using Kind::Kind;
    bool breakAfterUse() const { return flag(Keys::breakAfterUse); }
    void setBreakAfterUse(bool value) { setFlag(Keys::breakAfterUse, value); }
    bool keepConnected() const { return flag(Keys::keepConnected); }
    void setKeepConnected(bool value) { setFlag(Keys::keepConnected, value); }
    std::vector<ConnectionSettings> connections() const {
        return childrenOf<ConnectionSettings>(*this);
    }
};

class IpRegistrationSettings : public Kind<Elements::ipRegistration> {
public:
    using Kind::Kind;
    String login() const { return attribute(Keys::login); }
    void setLogin(const String& value) { setAttribute(Keys::login, value); }
    String password() const { return attribute(Keys::password); }
    void setPassword(const String& value) { setAttribute(Keys::password, value); }
    String url() const { return attribute(Keys::url); }
    void setUrl(const String& value) { setAttribute(Keys::url, value); }
    String lastAddress() const { return attribute(Keys::lastAddress); }
    void setLastAddress(const String& value) { setAttribute(Keys::lastAddress, value); }
    DateTime lastTime() const { return DateTime::parse(attribute(Keys::lastTime)); }
    void setLastTime(DateTime value) { setAttribute(Keys::lastTime, value.format()); }
};

/// What the user chose for the program as a whole.
class InterfaceSettings : public Kind<Elements::interface> {
public:
    using Kind::Kind;
    /// One of Languages; empty before the first start.
    String language() const { return attribute(Keys::language); }
    void setLanguage(const String& value) { setAttribute(Keys::language, value); }
    String skin() const { return attribute(Keys::skin); }
    void setSkin(const String& value) { setAttribute(Keys::skin, value); }
    /// Percent.
    std::int32_t transparency() const { return number(Keys::transparency); }
    void setTransparency(std::int32_t value) { setNumber(Keys::transparency, value); }
    bool alwaysOnTop() const { return flag(Keys::alwaysOnTop); }
    void setAlwaysOnTop(bool value) { setFlag(Keys::alwaysOnTop, value); }
    bool minimizeToTray() const { return flag(Keys::minimizeToTray); }
    void setMinimizeToTray(bool value) { setFlag(Keys::minimizeToTray, value); }
    bool autorun() const { return isTrueFlag(attribute(Keys::autorun)); }
    void setAutorun(bool value) { setAttribute(Keys::autorun, flagText(value)); }
    bool hiddenMode() const { return isTrueFlag(attribute(Keys::hidden)); }
    void setHiddenMode(bool value) { setAttribute(Keys::hidden, flagText(value)); }
    /// Restart the computer when a capture driver hangs.
    bool rebootOnDriverHang() const { return isTrueFlag(attribute(Keys::rebootOnHang)); }
    void setRebootOnDriverHang(bool value) { setAttribute(Keys::rebootOnHang, flagText(value)); }
    /// A shell script run at every start.
    String prerunAction() const { return attribute(Keys::prerun); }
    void setPrerunAction(const String& value) { setAttribute(Keys::prerun, value); }
    /// Asked for at start; stored as a salted hash.
    String password() const { return attribute(Keys::password); }
    void setPassword(const String& value) { setAttribute(Keys::password, value); }
    /// "2x3"; empty: automatic.
    String previewLayout() const { return attribute(Keys::previewLayout); }
    void setPreviewLayout(const String& value) { setAttribute(Keys::previewLayout, value); }
    /// Pictures a second; below 1 counts as 10.
    std::int32_t previewRate() const { return number(Keys::previewRate); }
    void setPreviewRate(std::int32_t value) { setNumber(Keys::previewRate, value); }
    bool noZoneFill() const { return flag(Keys::noZoneFill); }
    void setNoZoneFill(bool value) { setFlag(Keys::noZoneFill, value); }
    bool wizardDisabled() const { return flag(Keys::wizardDisabled); }
    void setWizardDisabled(bool value) { setFlag(Keys::wizardDisabled, value); }
    bool wizardHintShown() const { return flag(Keys::wizardHintShown); }
    void setWizardHintShown(bool value) { setFlag(Keys::wizardHintShown, value); }
    String lastFileFolder() const { return attribute(Keys::lastFolder); }
    void setLastFileFolder(const String& value) { setAttribute(Keys::lastFolder, value); }
};

/// The archive. A new element stays empty: its defaults mean "keep everything".
class ArchiveSettings : public Kind<Elements::main> {
public:
    using Kind::Kind;
    /// Root of the archive; empty: the default one.
    String path() const { return attribute(Keys::path); }
    void setPath(const String& value) { setAttribute(Keys::path, value); }
    std::uint32_t archiveMinFreeMb() const { return toUnsigned(attribute(Keys::minFreeMb)); }
    void setArchiveMinFreeMb(std::uint32_t value) { setNumber(Keys::minFreeMb, value); }
    std::uint32_t archiveMaxAge() const { return toUnsigned(attribute(Keys::maxAge)); }
    void setArchiveMaxAge(std::uint32_t value) { setNumber(Keys::maxAge, value); }
    /// 0, 1, 24, 720 or 8640.
    std::uint32_t archiveMaxAgeUnitHours() const {
        return toUnsigned(attribute(Keys::maxAgeUnitHours));
    }
    void setArchiveMaxAgeUnitHours(std::uint32_t value) { setNumber(Keys::maxAgeUnitHours, value); }
    bool archiveMaxAgeEnabled() const { return flag(Keys::maxAgeOn); }
    void setArchiveMaxAgeEnabled(bool value) { setFlag(Keys::maxAgeOn, value); }
    /// Longest device recording; see captureFileMinutes().
    String captureFileMinutesText() const { return attribute(Keys::maxMinutes); }
    void setCaptureFileMinutesText(const String& value) { setAttribute(Keys::maxMinutes, value); }
    /// 240 when the text is empty.
    std::uint32_t captureFileMinutes() const { return toUnsigned(captureFileMinutesText(), 240); }
};

class SmsQueueSettings : public Kind<Elements::smsQueue> {
public:
    using Kind::Kind;
    std::int32_t hourLimit() const { return number(Keys::perHour); }
    void setHourLimit(std::int32_t value) { setNumber(Keys::perHour, value); }
    /// In twelve hours.
    std::int32_t periodLimit() const { return number(Keys::perDay); }
    void setPeriodLimit(std::int32_t value) { setNumber(Keys::perDay, value); }
    DateTime hourStart() const { return DateTime::parse(attribute(Keys::hourStart)); }
    void setHourStart(DateTime value) { setAttribute(Keys::hourStart, value.format()); }
    DateTime periodStart() const { return DateTime::parse(attribute(Keys::periodStart)); }
    void setPeriodStart(DateTime value) { setAttribute(Keys::periodStart, value.format()); }
    std::int32_t hourCount() const { return number(Keys::hourCount); }
    void setHourCount(std::int32_t value) { setNumber(Keys::hourCount, value); }
    std::int32_t periodCount() const { return number(Keys::periodCount); }
    void setPeriodCount(std::int32_t value) { setNumber(Keys::periodCount, value); }
};

class WebServerSettings : public Kind<Elements::webServer> {
public:
    using Kind::Kind;
    std::int32_t webServerPort() const { return number(Keys::port); }
    void setWebServerPort(std::int32_t value) { setNumber(Keys::port, value); }
    String login() const { return attribute(Keys::login); }
    void setLogin(const String& value) { setAttribute(Keys::login, value); }
    String password() const { return attribute(Keys::password); }
    void setPassword(const String& value) { setAttribute(Keys::password, value); }
    /// Empty: the built-in page. So is the next.
    String startPage() const { return attribute(Keys::startPage); }
    void setStartPage(const String& value) { setAttribute(Keys::startPage, value); }
    String wmlPage() const { return attribute(Keys::wmlPage); }
    void setWmlPage(const String& value) { setAttribute(Keys::wmlPage, value); }
    /// Ends with "/".
    String webFileFolder() const { return attribute(Keys::folder); }
    void setWebFileFolder(const String& value) { setAttribute(Keys::folder, value); }
    String webExternalUrl() const { return attribute(Keys::externalUrl); }
    void setWebExternalUrl(const String& value) { setAttribute(Keys::externalUrl, value); }
};

class RelaySettings : public Kind<Elements::relay> {
public:
    using Kind::Kind;
    String login() const { return attribute(Keys::login); }
    void setLogin(const String& value) { setAttribute(Keys::login, value); }
    String password() const { return attribute(Keys::password); }
    void setPassword(const String& value) { setAttribute(Keys::password, value); }
    String url() const { return attribute(Keys::url); }
    void setUrl(const String& value) { setAttribute(Keys::url, value); }
};

/// What automatic setup has dealt with already.
class DiscoverySettings : public Kind<Elements::discovery> {
public:
    using Kind::Kind;
    StringList devices() const { return listAttribute(Keys::devices); }
    void setDevices(const StringList& value) { setListAttribute(Keys::devices, value); }
    StringList cameras() const { return listAttribute(Keys::cameras); }
    void setCameras(const StringList& value) { setListAttribute(Keys::cameras, value); }
    StringList plugins() const { return listAttribute(Keys::plugins); }
    void setPlugins(const StringList& value) { setListAttribute(Keys::plugins, value); }
};

/// One child for each window, named by WindowStateNames.
class WindowStatesSettings : public Kind<Elements::windowStates> {
public:
    using Kind::Kind;
};

/// The whole document.
class VardexDocument : public Kind<Elements::vardex> {
public:
    using Kind::Kind;
    /// The next object id to hand out; never handed out twice, not even after a Cancel.
    std::uint32_t nextId() const { return toUnsigned(attribute(Keys::nextId)); }
    void setNextId(std::uint32_t value) { setNumber(Keys::nextId, value); }
};

}  // namespace vardex
