#include "engine/animation/timeline.h"
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include <gmock/gmock.h>

using namespace engine;

static Ref<TimelineAsset> Read(const char* text) { return As<TimelineAsset>(MakeAsset(text, classOf<TimelineAsset>, "skill.timeline")); }

TEST(Timeline, HasAnOutputForEachTrackInOrder) {
    auto timeline = Read(R"({"AudioTrack": {"name": "Voice", "muted": true, "clips": [{"start": 5}]},
                             "AnimationTrack": {"name": "Hero", "clips": [{"start": 1, "duration": 0.5}, {"start": 0}]},
                             "AudioTrack": {"name": "Steps", "clips": [{"asset": "beep:440,2"}]}})");
    auto outputs = timeline->Outputs();
    ASSERT_EQ(outputs.count(), 3);
    EXPECT_EQ(outputs[0].targetType, &classOf<AudioSource>);
    EXPECT_EQ(outputs[1].targetType, &classOf<Animator>);
    EXPECT_EQ(outputs[1].sourceTrack->clips[0].start, 0);
    EXPECT_EQ(outputs[2].streamName, "Steps");
    EXPECT_EQ(timeline->duration(), 2);
    EXPECT_THAT([] { Read("{\n\"Camera\": {}}"); }, testing::ThrowsMessage<Error>(testing::HasSubstr("skill.timeline:2")));
}

TEST(Timeline, NamesTheLineOfAMistake) {
    const std::pair<const char*, const char*> cases[] = {
        {"[]", "skill.timeline:1: a timeline is an object of tracks"},
        {"{\"AudioTrack\": {\n\"mute\": true}}", "skill.timeline:2: engine.AudioTrack has no field mute"},
        {"{\"AudioTrack\": {\"clips\":\n{}}}", "skill.timeline:2: a list is expected here"},
        {"{\"AudioTrack\": {\"clips\": [\n{\"duration\": -1}]}}", "skill.timeline:2: a clip's start and duration can't be negative"},
        {"{\"AudioTrack\": {\"clips\": [{\n\"start\": \"soon\"}]}}", "skill.timeline:2: a number is expected here"},
        {"{\"CameraShotTrack\": {\"clips\": [{\n\"camra\": \"A\"}]}}", "skill.timeline:2: engine.CameraShotClip has no field camra"},
        {"{\"AudioTrack\": {\n\n\"clips\": [{}", "skill.timeline:3"}};
    for (auto [text, message] : cases) EXPECT_THAT([&] { Read(text); }, testing::ThrowsMessage<Error>(testing::HasSubstr(message)));
}
