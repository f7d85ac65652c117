#include "app/detection_switch.h"

#include <gtest/gtest.h>

#include "app/schedule_rules.h"
#include "app/settings_document.h"
#include "settings/destination_settings.h"

namespace vardex {
namespace {

/// Sources with a switch, at first at noon of a day on which tasks may be in force.
class DetectionSwitchTest : public testing::Test {
protected:
    SourceSettings addSource(const Name& processor) {
        const SourceSettings source = document_.makeSource(SourceKinds::screen);
        chooseProcessor(source, processor);
        document_.addSource(source);
        return source;
    }
    /// All day.
    static void addTask(const SourceSettings& source, const Name& state) {
        TaskSettings task;
        task.ensureDefault();
        task.setStart(DateTime::parse(u"2024-05-07 00:00:00"_s));
        task.setEnd(DateTime::parse(u"2024-05-08 00:00:00"_s));
        task.setPeriodicity(Periodicities::once);
        task.setSourceState(state);
        ensureSchedule(source).setEnabled(true);
        ensureSchedule(source).appendChild(task);
    }
    ModelSettings running() const {
        const ModelSettings model = document_.workingModel();
        return scheduledModel(model, tasksInForce(model, now_));
    }
    /// The processors that are on, or "off".
    StringList processors() const {
        StringList kinds;
        for (const SourceSettings& source : running().sources())
            for (const ProcessorSettings& processor : source.processors())
                if (processor.isOn()) kinds += source.isOn() ? processor.kind() : u"off"_s;
        return kinds;
    }
    /// Returns what the page says then.
    bool press(bool on) {
        ModelSettings model = document_.workingModel();
        DetectionSwitch::set(model, on, now_);
        return DetectionSwitch::isOn(running());
    }

    SettingsDocument document_;
    DateTime now_ = DateTime::parse(u"2024-05-07 12:00:00"_s);
};

TEST_F(DetectionSwitchTest, StartsWhatItHasStopped) {
    const Name &interval = ProcessorKinds::interval, &motion = ProcessorKinds::motion,
               &pacer = ProcessorKinds::pacer;
    SourceSettings recorded = addSource(interval);
    findIntervalTrigger(recorded).appendChild(
        document_.makeDestination(DestinationKinds::picture, u"Pictures"_s, 1000));
    recorded.setOn(false);  // for a moment
    const SourceSettings watched = addSource(motion);
    addSource(pacer);
    addSource(interval);  // without a destination

    EXPECT_FALSE(press(false));
    EXPECT_EQ(processors(), (StringList{u"off"_s, pacer, pacer, interval}));
    EXPECT_TRUE(press(true));
    EXPECT_EQ(processors(), (StringList{u"off"_s, motion, pacer, interval}))
        << "a source that is only shown stays so";

    EXPECT_FALSE(press(false));
    chooseProcessor(watched, pacer);  // changed in the meantime
    EXPECT_TRUE(press(true));
    EXPECT_EQ(processors(), (StringList{u"off"_s, motion, motion, motion}))
        << "none was on, so all start that save nothing";
    recorded.setOn(true);
    EXPECT_EQ(processors()[0], interval);
    EXPECT_FALSE(press(false));
}

TEST_F(DetectionSwitchTest, SwitchesWhatTheScheduleHasChosen) {
    const struct {
        Name stored, task;
        bool detects;
    } cases[] = {
        {ProcessorKinds::interval, SourceStates::motion, true},
        {ProcessorKinds::motion, SourceStates::preview, false},
        {ProcessorKinds::motion, SourceStates::off, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.task().toStdString());
        document_ = {};
        addTask(addSource(each.stored), each.task);
        const StringList before = processors();
        EXPECT_EQ(DetectionSwitch::isOn(running()), each.detects);
        EXPECT_EQ(press(!each.detects), !each.detects);
        EXPECT_EQ(press(each.detects), each.detects);
        EXPECT_EQ(processors(), before) << "the schedule rules again";
    }
}

TEST_F(DetectionSwitchTest, CountsUntilTheScheduleSwitchesNext) {
    const Name &motion = ProcessorKinds::motion, &pacer = ProcessorKinds::pacer;
    // A shop that detects motion at night only, and a house whose camera has no schedule.
    const struct {
        const char *pressed, *later;
        bool on;
        Name house, houseLater, shopLater;
    } cases[] = {
        {"2024-05-07 22:00:00", "2024-05-08 07:59:59", false, motion, pacer, pacer},
        {"2024-05-07 22:00:00", "2024-05-08 20:00:00", false, motion, motion, motion},
        {"2024-05-07 12:00:00", "2024-05-07 19:59:59", false, motion, pacer, pacer},
        {"2024-05-07 12:00:00", "2024-05-07 20:00:00", false, motion, motion, motion},
        {"2024-05-07 12:00:00", "2024-05-07 19:59:59", true, pacer, motion, motion},
        {"2024-05-07 12:00:00", "2024-05-08 08:00:00", true, pacer, motion, pacer},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.pressed) + ", " + each.later);
        document_ = {};
        addSource(each.house);
        const SourceSettings shop = addSource(pacer);
        addTask(shop, SourceStates::motion);
        TaskSettings night = shop.schedule().tasks()[0];
        night.setStart(DateTime::parse(u"2024-05-01 20:00:00"_s));
        night.setEnd(DateTime::parse(u"2024-05-31 08:00:00"_s));
        night.setPeriodicity(Periodicities::daily);

        now_ = DateTime::parse(QString::fromLatin1(each.pressed));
        EXPECT_EQ(press(each.on), each.on);
        now_ = DateTime::parse(QString::fromLatin1(each.later));
        for (int seconds = 0; seconds < 2; ++seconds)
            for (SourceSettings& source :
                 DetectionSwitch::overruled(document_.workingModel(), running(), now_))
                source.setDetectionSwitch({});
        EXPECT_EQ(processors(), (StringList{each.houseLater, each.shopLater}));
    }
}

}  // namespace
}  // namespace vardex
