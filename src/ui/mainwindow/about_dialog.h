#pragma once

#include "ui/framework/controls.h"
#include "ui/framework/picture_control.h"

namespace vardex {

/// What the program is, and how to reach its makers.
class AboutDialog : public Dialog {
public:
    enum Id {
        HeaderIcon = 1097,
        OkButton = 1061,
        EmailButton = 1063,
        DirectButton = 1064,
        DescriptionLabel = 1165,
        VersionLabel = 1166,
        LegalLabel = 1170,
    };
    AboutDialog();
    void applyTexts() override;

protected:
    void afterClose() override { end(EndCodes::ok); }

private:
    void sendDirectly();

    PictureControl icon_{*this, HeaderIcon};
    Control version_{*this, VersionLabel};
};

}  // namespace vardex
