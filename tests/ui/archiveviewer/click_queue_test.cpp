#include "ui/archiveviewer/click_queue.h"

#include <gtest/gtest.h>

#include <map>

namespace vardex {
namespace {

using Kind = ClickQueue::Kind;

/// People do not wait for a slow disk before they click again.
TEST(ClickQueue, KnowsWhichClicksCount) {
    const std::map<String, Kind> kinds = {
        {u"slide show"_s, Kind::Own}, {u"Play"_s, Kind::Command}, {u"Delete"_s, Kind::Command},
        {u"Monday"_s, Kind::Day},     {u"Tuesday"_s, Kind::Day},  {u"10:00"_s, Kind::Minute},
        {u"10:01"_s, Kind::Minute},   {u"source"_s, Kind::Step},  {u"next"_s, Kind::Step},
    };
    /// The page shows the answer to the first click, and finds a damaged picture.
    const String shown = u"(shown)"_s, damaged = u"(damaged)"_s;
    const std::pair<String, String> cases[] = {
        {u"source, next, next"_s, u"source, next, next"_s},
        {u"Monday, Tuesday"_s, u"Tuesday"_s},
        {u"source, Monday, Tuesday"_s, u"source, Tuesday"_s},
        {u"Monday, 10:00, 10:01"_s, u"Monday, 10:01"_s},
        {u"Monday, next, Tuesday"_s, u"Monday, next, Tuesday"_s},
        {u"next, Play, Delete"_s, u"next, Delete"_s},
        {u"next, Delete, next"_s, u"next, next"_s},
        {u"Monday, Delete, Tuesday"_s, u"Tuesday"_s},
        {u"slide show, next"_s, u"next"_s},
        {u"slide show, Delete"_s, u"Delete"_s},
        {u"slide show, (shown), next"_s, u"slide show, next"_s},
        {u"Monday, (shown), Tuesday"_s, u"Monday, Tuesday"_s},
        {u"next, Delete, (shown), (damaged)"_s, u"next, (damaged), Delete"_s},
    };
    for (const auto& [clicked, counting] : cases) {
        ClickQueue clicks;
        StringList counted;
        const auto count = [&](const String& name) { return [&, name] { counted += name; }; };
        for (const String& name : clicked.split(u", "_s)) {
            if (name == shown)
                clicks.show()();
            else if (name == damaged)
                clicks.goFurther({}, count(name));
            else
                clicks.add({kinds.at(name), {}, count(name)});
        }
        if (clicked.contains(shown)) clicks.next();
        while (!clicks.isEmpty()) clicks.next().then();
        EXPECT_EQ(counted.join(u", "_s), counting) << clicked.toStdString();
    }
}

}  // namespace
}  // namespace vardex
