#pragma once

#include "ui/widgets/windows.h"
