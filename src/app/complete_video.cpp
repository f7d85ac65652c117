#include "app/complete_video.h"

#include <algorithm>

#include "settings/image_settings.h"
#include "settings/recording_settings.h"
#include "texts/marking.h"

namespace vardex {

void completeVideo(DestinationSettings video, const SourceSettings& source) {
    const auto marks = source.imageSettings().marks();
    const auto isTime = [](const MarkSettings& mark) { return mark.kind() == MarkKinds::dateTime; };
    if (source.kind() != SourceKinds::screen && std::ranges::none_of(marks, isTime))
        ensureImageSettings(video).appendChild(
            makeDateMark(MarkingTexts::datePattern, 0, 0, MarkEdges::bottomRight));
    RecordingSettings(video).setSoundSource(source.audioDevice());
}

}  // namespace vardex
