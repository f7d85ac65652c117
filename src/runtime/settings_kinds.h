#pragma once

// Passes on until the windows include what they use.
#include "settings/action_settings.h"
#include "settings/archive_settings.h"
#include "settings/discovery_settings.h"
#include "settings/image_settings.h"
#include "settings/interface_settings.h"
#include "settings/processor_settings.h"
#include "settings/schedule_settings.h"
#include "settings/sms_settings.h"
#include "settings/source_settings.h"
#include "settings/vardex_document.h"
#include "settings/web_settings.h"
#include "settings/window_states.h"
