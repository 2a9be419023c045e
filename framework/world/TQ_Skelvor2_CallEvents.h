#pragma once
#include "engine/animation/2d/skeleton.h"

using namespace engine;

// Lets scripts hear what a skeleton's state tells. For each kind only the latest subscription of a function can be taken back.
struct TQ_Skelvor2_CallEvents {
    using EntryFunction = Callback<void(Ref<TrackEntry>)>;
    using EventFunction = Callback<void(Ref<TrackEntry>, ClipEvent)>;

    static void StartTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove);
    static void InterruptTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove);
    static void EndTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove);
    static void DisposeTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove);
    static void CompleteTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove);
    static void EventTrackEntryDele(Ref<SkeletonState> animState, EventFunction ac, bool isRemove);
};
