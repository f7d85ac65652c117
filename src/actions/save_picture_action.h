#pragma once

#include "actions/action.h"
#include "archive/path_template.h"

namespace vardex {

/// Saves each picture under the path that the user wrote as a template.
class SavePictureAction : public Action {
public:
    using Action::Action;

protected:
    void execute(const ActionFrame& frame, const PreparedPicture& picture) override;

private:
    PathTemplate template_;
    String folder_;  ///< of the last picture
    bool works_ = true;
};

/// Keeps one always current picture for web pages. Does it like any other; only its path is made by
/// webPicturePath().
class PictureFolderAction : public SavePictureAction {
public:
    using SavePictureAction::SavePictureAction;
};

/// The path of such a destination, below the web server's folder. `streaming`: browsers get it as a
/// picture that moves.
String webPicturePath(const String& destinationName, bool streaming);

}  // namespace vardex
