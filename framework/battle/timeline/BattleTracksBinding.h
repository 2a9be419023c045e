#pragma once
#include "engine/animation/director.h"

namespace Dravo::Battle {
using namespace engine;

class BattlePlayer;
class EpisodeAction;

// Whose body a track paints: only Binding_Dest means somebody other than the caster.
enum class TrackBindingStamp { Binding_Default, Binding_Src, Binding_Dest, Binding_SrcArea, Binding_DestArea };

// A skill is written once for any caster and any targets. This ties each of its tracks to those of one action.
class BattleTracksBinding {
public:
    using Handler = std::function<void(TimelineDirector&, const Ref<TimelineTrack>&, EpisodeAction&)>;

    BattleTracksBinding();
    void Bind(TimelineDirector& director, const TimelineOutput& binding, EpisodeAction& action) const;

private:
    std::map<const Class*, Handler> bindings;  // by the exact class of the track
};

// Beside the battle player: binds every skill that is about to play.
class BattleAssistant : public Component {
public:
    Ref<BattlePlayer> player;

    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;
    void OnActionBind(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline, Ref<EpisodeAction> action);
};

// Mutes the tracks that belong to a hit which the action lacks, and unmutes those of the other hits.
void MuteMissingSegments(const TimelineAsset& skill, EpisodeAction& action);
// When the skill lets the next one begin: at its first "OnNext" that is not muted, or else at its end.
double TimeOfNext(const TimelineAsset& skill);
int SegmentIn(const std::string& param);  // 0 where it is no number
bool SendsHit(const TimelineAsset& skill, int segment);
bool SendsDeath(const TimelineAsset& skill, double after);

}
