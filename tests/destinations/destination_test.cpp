#include "destination_test.h"

#include <condition_variable>

#include "destinations/prepared_picture.h"
#include "frame/jpeg.h"
#include "frame/marks.h"

namespace vardex {
namespace {

/// Records the calls it gets, and works for as long as it is told to.
class ProbeDestination : public Destination {
public:
    using Destination::Destination;

    int executed() const { return executed_; }
    int deactivated() const { return deactivated_; }
    std::int64_t lastTick() const { return lastTick_; }
    QImage lastImage() const { return lastImage_; }
    /// How often it was idle.
    int idles() const { return idles_; }
    /// Runs out of memory the next time it is idle.
    void failOnce() { isFailing_ = true; }
    /// … or the next time a sender stops.
    void failAtEnd() { isFailingAtEnd_ = true; }
    void block(bool on) {
        const std::lock_guard guard(mutex_);
        isBlocked_ = on;
        changed_.notify_all();
    }

protected:
    void archivePicture(const AddressedFrame&, const PreparedPicture&) override {}
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override {
        lastImage_ = picture.image();
        lastTick_ = frame.tickCount;
        ++executed_;
        std::unique_lock guard(mutex_);
        changed_.wait(guard, [this] { return !isBlocked_; });
    }
    void deactivate() override {
        ++deactivated_;
        if (isFailingAtEnd_.exchange(false)) throw std::bad_alloc();
    }
    std::optional<Milliseconds> idle() override {
        ++idles_;
        if (isFailing_.exchange(false)) throw std::bad_alloc();
        return Milliseconds(1);
    }

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    bool isBlocked_ = false;
    std::atomic<bool> isFailing_{false}, isFailingAtEnd_{false};
    std::atomic<int> executed_{0}, deactivated_{0}, idles_{0};
    std::atomic<std::int64_t> lastTick_{0};
    QImage lastImage_;
};

class DestinationLoopTest : public DestinationTest {
protected:
    DestinationLoopTest() : destination(makeDestination<ProbeDestination>(context)) {}
    void start(const DestinationSettings& settings) {
        destination->setSettings(settings, false);
        destination->start();
    }
    /// Delivers the frame and waits until it was handled.
    void handle(const AddressedFrame& frame) {
        destination->deliver(frame);
        const int before = destination->idles();
        ASSERT_TRUE(waitUntil([&] { return destination->idles() >= before + 2; }));
    }
    std::shared_ptr<ProbeDestination> destination;
};

TEST_F(DestinationLoopTest, LetsOnePictureOfAMotionThroughInEachInterval) {
    DestinationSettings settings = element(u"probe"_s);
    settings.setInterval(1000);
    start(settings);
    for (const std::int64_t tick : {1000, 1400, 2000, 2100})
        handle(motionFrame(Motion::Continuing, {}, tick));
    EXPECT_EQ(destination->executed(), 2);
    // Frames that come at intervals already have the right rate.
    for (const std::int64_t tick : {2200, 2300}) handle(frame(tick));
    EXPECT_EQ(destination->executed(), 4);

    AddressedFrame late = motionFrame(Motion::Continuing, {}, 7900);
    late.lateMs = 1900;
    handle(late);
    handle(motionFrame(Motion::Continuing, {}, 8000));
    EXPECT_EQ(destination->executed(), 6) << "a late picture costs no other";
}

TEST_F(DestinationLoopTest, TakesOnlyTheNewestFrame) {
    start(element(u"probe"_s));
    destination->block(true);
    destination->deliver(frame(1000));
    ASSERT_TRUE(waitUntil([&] { return destination->executed() == 1; }));
    for (std::int64_t tick = 2000; tick <= 9000; tick += 1000) destination->deliver(frame(tick));
    destination->block(false);
    EXPECT_TRUE(waitUntil([&] { return destination->lastTick() == 9000; }));
    EXPECT_EQ(destination->executed(), 2);
}

TEST_F(DestinationLoopTest, TheLastPictureBeforeTheEndIsNotLost) {
    start(element(u"probe"_s));
    destination->block(true);
    destination->deliver(frame(1000));
    ASSERT_TRUE(waitUntil([&] { return destination->executed() == 1; }));
    destination->deliver(frame(2000));
    destination->senderStopped();
    destination->block(false);
    EXPECT_TRUE(waitUntil([&] { return destination->deactivated() == 1; }));
    EXPECT_EQ(destination->lastTick(), 2000);
}

TEST_F(DestinationLoopTest, IsToldOnceThatItIsOff) {
    DestinationSettings settings = element(u"probe"_s);
    start(settings);
    settings.setOn(false);
    destination->setSettings(settings, false);
    ASSERT_TRUE(waitUntil([&] { return destination->deactivated() == 1; }));
    for (int i = 0; i < 5; ++i) destination->setSettings(settings, false);
    settings.setOn(true);
    destination->setSettings(settings, false);
    destination->deliver(frame(5000));
    ASSERT_TRUE(waitUntil([&] { return destination->lastTick() == 5000; }));
    EXPECT_EQ(destination->deactivated(), 1);
    destination->senderStopped();
    EXPECT_TRUE(waitUntil([&] { return destination->deactivated() == 2; }));
}

TEST_F(DestinationLoopTest, ASmallerPictureHasItsExactSizeAndIsDecodedNoLargerThanNeeded) {
    QImage scene(1281, 961, QImage::Format_BGR888);
    scene.fill(Qt::darkGreen);
    const ByteString jpeg = Jpeg::encode(scene, 75);
    DestinationSettings settings = element(u"probe"_s);
    start(settings);
    for (const auto& [percent, size] :
         {std::pair(50, QSize(640, 480)), {30, {384, 288}}, {150, {1921, 1441}}}) {
        ensureImageSettings(settings).setScale(percent);
        destination->setSettings(settings, false);
        AddressedFrame camera = frame();
        camera.picture = Picture::fromJpeg(jpeg);
        handle(camera);
        EXPECT_EQ(destination->lastImage().size(), size);
        EXPECT_EQ(camera.picture->isDecoded(), percent > 50) << percent;
    }
}

TEST_F(DestinationLoopTest, ADateMarkShowsWhenThePictureWasTaken) {
    DestinationSettings settings = element(u"probe"_s);
    const MarkSettings mark = makeDateMark(u"{h}"_s, 0, 0, 0);
    ensureImageSettings(settings).appendChild(mark);
    start(settings);
    AddressedFrame late = frame();
    late.captureTime = late.captureTime.addSeconds(-3600);
    QImage expected = late.image();
    drawMarks(expected, {mark}, late.captureTime);
    handle(late);
    EXPECT_EQ(destination->lastImage(), expected);
}

TEST_F(DestinationLoopTest, StartsAgainWhenItsThreadHasFailed) {
    start(element(u"probe"_s));
    destination->failOnce();
    ASSERT_TRUE(destination->waitEnd(std::chrono::minutes(1)));
    destination->startAgain();
    destination->deliver(frame(1000));
    EXPECT_TRUE(waitUntil([&] { return destination->executed() == 1; }));
}

TEST_F(DestinationLoopTest, GoesOnWhenTheEndOfItsSenderFails) {
    start(element(u"probe"_s));
    destination->failAtEnd();
    destination->senderStopped();
    ASSERT_TRUE(waitUntil([&] { return destination->deactivated() == 1; }));
    destination->deliver(frame(1000));
    EXPECT_TRUE(waitUntil([&] { return destination->executed() == 1; }));
}

TEST_F(DestinationLoopTest, StopsInTimeWhateverItDoes) {
    start(element(u"probe"_s));
    destination->block(true);
    destination->deliver(frame());
    ASSERT_TRUE(waitUntil([&] { return destination->executed() == 1; }));
    const std::weak_ptr<ProbeDestination> alive = destination;
    ProbeDestination& probe = *destination;
    const std::int64_t begin = tickMs();
    stopAndRelease({std::move(destination)});
    EXPECT_LT(tickMs() - begin, 1500);
    EXPECT_FALSE(alive.expired()) << "kept until its work is done";
    probe.block(false);
    EXPECT_TRUE(waitUntil([&] { return alive.expired(); }));
    EXPECT_TRUE(Background::drain(std::chrono::minutes(1)));
}

TEST_F(DestinationLoopTest, DropsTheEndOfAMotionOnlyWhenToldTo) {
    for (const String& flag : {u"F"_s, u"T"_s, u""_s}) {
        DestinationSettings settings = element(u"probe"_s);
        settings.setAttribute(Keys::motionEndFrame, flag);
        destination = makeDestination<ProbeDestination>(context);
        start(settings);
        handle(motionFrame(Motion::Ended));
        EXPECT_EQ(destination->executed(), flag == u'F' ? 0 : 1) << flag.toStdString();
    }
}

TEST(PreparedPicture, IsTheCamerasOwnUnlessSomebodyHasChosenALowerQuality) {
    QImage image(64, 64, QImage::Format_BGR888);
    image.fill(Qt::gray);
    const PicturePtr picture = Picture::fromJpeg(Jpeg::encode(image, 85));
    const std::pair<int, bool> cases[] = {{0, true}, {75, false}, {85, true}, {100, true}};
    for (const auto& [chosen, isOwn] : cases) {
        ImageSettings settings;
        settings.ensureDefault();
        if (chosen > 0) settings.setQuality(chosen);
        EXPECT_EQ(PreparedPicture(picture, settings).jpeg() == picture->jpeg(), isOwn) << chosen;
    }
}

}  // namespace
}  // namespace vardex
