#include "app/alarm_words.h"

#include <algorithm>

#include "settings/mail_settings.h"
#include "settings/sms_settings.h"
#include "texts/start_wizard_texts.h"

namespace vardex {

namespace {

namespace T = StartWizardTexts;

constexpr struct {
    const Key& key;
    const Text &motion, &quiet;
} kWords[] = {{Keys::mailSubject, T::mailSubject, T::quietSubject},
              {Keys::mailText, T::mailText, T::quietText},
              {Keys::smsText, T::mailSubject, T::quietSubject}};

/// Whether the destination only hears when nothing has moved. Other zones count only while they are
/// on.
bool isForQuiet(const ProcessorSettings& detector, std::uint32_t destination) {
    std::vector<ZoneSettings> zones = detector.zones();
    std::erase_if(zones, [&](const ZoneSettings& zone) {
        return std::ranges::count(zone.destinationIds(), destination) == 0;
    });
    return std::ranges::any_of(zones, &ZoneSettings::absenceOnly) &&
           std::ranges::all_of(
               zones, [](const ZoneSettings& zone) { return zone.absenceOnly() || !zone.isOn(); });
}

/// The text with the words of `to` if it has those of `from`. It keeps its language and the name of
/// the camera: both may have changed since it was written.
String exchanged(const String& text, const Text& from, const Text& to) {
    for (const auto& [old, fresh] :
         {std::pair(from.english(), to.english()), std::pair(from.russian(), to.russian())}) {
        const StringList around = old().split(u"%1"_s);
        const qsizetype nameSize = text.size() - around[0].size() - around[1].size();
        if (nameSize > 0 && text.startsWith(around[0]) && text.endsWith(around[1]))
            return fresh().arg(text.sliced(around[0].size(), nameSize));
    }
    return text;
}

}  // namespace

void exchangeAlarmWords(const ProcessorSettings& detector) {
    for (DestinationSettings& destination : detector.destinations()) {
        const bool isQuiet = isForQuiet(detector, destination.id());
        for (const auto& [key, motion, quiet] : kWords) {
            const String text = destination.attribute(key);
            destination.setAttribute(
                key, isQuiet ? exchanged(text, motion, quiet) : exchanged(text, quiet, motion));
        }
    }
}

}  // namespace vardex
