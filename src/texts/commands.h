#pragma once

#include "runtime/name.h"

namespace vardex {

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
inline constexpr Name update{u"update"};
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
