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
    void save(const String& path, const ActionFrame& frame, const PreparedPicture& picture);
    void onSettingsApplied() override { report_.forget(); }
    void deactivate() override { report_.forget(); }

private:
    PathTemplate template_;
    String folder_;  ///< of the last picture
    RecordingReport report_;
};

/// Keeps one always current picture for web pages, under webPicturePath(). It goes with the
/// destination: everybody could go on looking at it.
class PictureFolderAction : public SavePictureAction {
public:
    using SavePictureAction::SavePictureAction;

protected:
    void execute(const ActionFrame& frame, const PreparedPicture& picture) override;
    void onSettingsApplied() override;
    void onThreadEnd() override;

private:
    String path_;  ///< empty while it is off
};

/// The path of such a destination, below the web server's folder. `streaming`: browsers get it as a
/// picture that moves.
String webPicturePath(const String& destinationName, bool streaming);

}  // namespace vardex
