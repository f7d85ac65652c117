#include "app/detection_switch.h"

#include <gtest/gtest.h>

#include "app/schedule_rules.h"
#include "app/settings_document.h"
#include "settings/action_settings.h"

namespace vardex {
namespace {

/// Sources with a switch, at noon of a day on which tasks may be in force.
class DetectionSwitchTest : public testing::Test {
protected:
    static constexpr char kNoon[] = "2024-05-07 12:00:00";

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
        scheduleOf(source).setEnabled(true);
        scheduleOf(source).appendChild(task);
    }
    ModelSettings running() const {
        const ModelSettings model = document_.workingModel();
        return scheduledModel(model, tasksInForce(model, DateTime::parse(QLatin1String(kNoon))));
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
        DetectionSwitch::set(document_.workingModel(), on, DateTime::parse(QLatin1String(kNoon)));
        return DetectionSwitch::isOn(running());
    }

    SettingsDocument document_;
};

TEST_F(DetectionSwitchTest, StartsWhatItHasStopped) {
    const Name &interval = ProcessorKinds::interval, &motion = ProcessorKinds::motion,
               &pacer = ProcessorKinds::pacer;
    SourceSettings recorded = addSource(interval);
    findIntervalTrigger(recorded).appendChild(
        document_.makeAction(ActionKinds::picture, u"Pictures"_s, 1000));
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

TEST_F(DetectionSwitchTest, StartsWhatAnEarlierVersionHasStopped) {
    const Name &interval = ProcessorKinds::interval, &motion = ProcessorKinds::motion,
               &pacer = ProcessorKinds::pacer;
    for (const Name& processor : {pacer, interval})  // the second one was changed since
        findMotionDetector(addSource(processor)).setAttribute(u"paused"_s, u"TRUE"_s);
    addSource(pacer);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(press(true));
        EXPECT_EQ(processors(), (StringList{motion, interval, pacer}));
        EXPECT_FALSE(press(false));
    }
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

}  // namespace
}  // namespace vardex
