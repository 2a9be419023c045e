#include "framework/world/TQ_Skelvor2_CallEvents.h"
#include "engine/core/begins-anew.h"

DESCRIBE(TQ_Skelvor2_CallEvents) {
    METHODS(StartTrackEntryDele, InterruptTrackEntryDele, EndTrackEntryDele, DisposeTrackEntryDele, CompleteTrackEntryDele,
            EventTrackEntryDele)
}

namespace {

// Of one kind of notification: each function with the wrapper of its latest subscription.
template<class... A> class Wrappers {
public:
    using Function = Callback<void(A...)>;

    void Change(Ref<SkeletonState> state, Event<A...> SkeletonState::*kind, const Function& ac, bool isRemove) {
        if (!ac) return;
        std::erase_if(all_, [](auto& entry) { return entry.wrapper.target.use_count() == 1; });  // else each battle's scripts would stay
        auto known = std::ranges::find(all_, ac, &Entry::function);
        if (isRemove) {
            if (known != all_.end()) ((*state).*kind).Remove(known->wrapper);
            return;
        }
        const Function wrapper = [ac](A... values) { ac(values...); };  // equal to nothing but itself
        ((*state).*kind).Add(wrapper);
        if (known == all_.end()) all_.push_back({ac, wrapper});
        else known->wrapper = wrapper;
    }

private:
    struct Entry {
        Function function, wrapper;
    };
    std::vector<Entry> all_;
};

struct {
    Wrappers<Ref<TrackEntry>> startTrackEntryList, interruptTrackEntryList, endTrackEntryList, disposeTrackEntryList,
        completeTrackEntryList;
    Wrappers<Ref<TrackEntry>, ClipEvent> eventTrackEntryList;
} wrappers;
const BeginsAnew noWrappers(wrappers);

}

void TQ_Skelvor2_CallEvents::StartTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove) {
    wrappers.startTrackEntryList.Change(animState, &SkeletonState::onStart, ac, isRemove);
}
void TQ_Skelvor2_CallEvents::InterruptTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove) {
    wrappers.interruptTrackEntryList.Change(animState, &SkeletonState::onInterrupt, ac, isRemove);
}
void TQ_Skelvor2_CallEvents::EndTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove) {
    wrappers.endTrackEntryList.Change(animState, &SkeletonState::onEnd, ac, isRemove);
}
void TQ_Skelvor2_CallEvents::DisposeTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove) {
    wrappers.disposeTrackEntryList.Change(animState, &SkeletonState::onDispose, ac, isRemove);
}
void TQ_Skelvor2_CallEvents::CompleteTrackEntryDele(Ref<SkeletonState> animState, EntryFunction ac, bool isRemove) {
    wrappers.completeTrackEntryList.Change(animState, &SkeletonState::onComplete, ac, isRemove);
}
void TQ_Skelvor2_CallEvents::EventTrackEntryDele(Ref<SkeletonState> animState, EventFunction ac, bool isRemove) {
    wrappers.eventTrackEntryList.Change(animState, &SkeletonState::onEvent, ac, isRemove);
}
