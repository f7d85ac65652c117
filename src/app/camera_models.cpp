#include "app/camera_models.h"

#include "runtime/files.h"
#include "runtime/paths.h"
#include "runtime/settings.h"

namespace vardex {

std::vector<CameraModel> cameraModels() {
    SettingsNode table = SettingsNode::make(u"CameraModels"_s);
    table.parseXml(FileTools::readFile(Paths::tables(u"cameras.xml"_s)));
    std::vector<CameraModel> models;
    for (const SettingsNode& model : table.childrenNamed(u"Model"_s))
        models.push_back(
            {model.attribute(u"model"_s), model.attribute(u"url"_s), model.number(u"rate"_s)});
    std::erase_if(models, [](const CameraModel& model) {
        return model.name.isEmpty() || model.url.isEmpty();
    });
    return models;
}

}  // namespace vardex
