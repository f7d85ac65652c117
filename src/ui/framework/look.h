#pragma once

#include "ui/widgets/look.h"
