#include "framework/battle/timeline/SkillTrack.h"

DESCRIBE(AudioExTrack, engine::AudioTrack) { FIELDS(segment) }
DESCRIBE(ControlTrackTest, engine::ControlTrack) {}
DESCRIBE(ControlTrackPlayableTest, engine::ControlClip) {}
DESCRIBE(ShowModelCameraTrackTest, engine::TimelineTrack) {}
