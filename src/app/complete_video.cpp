#include "app/complete_video.h"

#include "settings/image_settings.h"
#include "settings/recording_settings.h"
#include "texts/marking.h"

namespace vardex {

void completeVideo(DestinationSettings video, const SourceSettings& source) {
    if (source.kind() != SourceKinds::screen)
        ensureImageSettings(video).appendChild(
            makeDateMark(MarkingTexts::datePattern, 0, 0, MarkEdges::bottomRight));
    RecordingSettings(video).setSoundSource(source.audioDevice());
}

}  // namespace vardex
