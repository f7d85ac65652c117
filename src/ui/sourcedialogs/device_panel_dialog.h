#pragma once

#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <map>
#include <optional>

#include "ui/sourcedialogs/device_talk.h"

namespace vardex {

/// What a device itself lets people set, as it lists it: a slider, a box or a list each. Every
/// change acts at once.
class DevicePanelDialog : public QDialog {
public:
    DevicePanelDialog(std::shared_ptr<DeviceOperations> device, DevicePanel panel, QWidget* owner);

    /// How the panel is set now, for the settings; nothing when the user has changed nothing.
    std::optional<String> changedState() const;
    /// The TV channel that the user has chosen.
    std::optional<int> changedChannel() const { return channel_; }

private:
    using Control = DeviceControls::PanelControl;
    using Controls = std::vector<Control>;

    void ask();
    void showControls(const Controls& controls);
    void addRow(const Control& control);
    void addChannel(std::pair<int, int> range, int channel);
    QWidget* makeField(const Control& control);
    void set(std::uint32_t id, int value);

    const DevicePanel panel_;
    QFormLayout* rows_ = new QFormLayout;
    QLabel* notice_;
    QDialogButtonBox* buttons_ = new QDialogButtonBox;
    Controls controls_;
    /// Shows a value without telling the device.
    std::map<std::uint32_t, std::function<void(int value)>> fields_;
    bool isChanged_ = false, isShowing_ = false;
    std::optional<int> channel_;
    DeviceTalk talk_;
};

}  // namespace vardex
