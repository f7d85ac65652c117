#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/app_context.h"
#include "runtime/paths.h"
#include "texts/language.h"

namespace vardex {

/// Settings of its own, in English.
class SettingsTest : public testing::Test {
protected:
    explicit SettingsTest(AppPlatform platform = {}) : context(std::move(platform)) {
        UiText::loadLanguage(Languages::english);
        context.load();
    }
    ~SettingsTest() override { Paths::setData(previous_); }

private:
    const String previous_ = Paths::data();
    const QTemporaryDir folder_;
    const bool isSet_ = (Paths::setData(folder_.path()), true);

protected:
    AppContext context;
};

}  // namespace vardex
