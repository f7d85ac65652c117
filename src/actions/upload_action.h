#pragma once

#include "actions/sending_action.h"
#include "archive/path_template.h"

namespace vardex {

/// Uploads each picture by FTP or HTTP.
class UploadAction : public SendingAction {
public:
    using SendingAction::SendingAction;

protected:
    void execute(const ActionFrame& frame, const PreparedPicture& picture) override;

private:
    PathTemplate names_;  ///< belongs to the thread that sends
};

}  // namespace vardex
