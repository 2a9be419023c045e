#pragma once
#include "minigames/games/component_games/voremulvo/Player.h"

namespace DezoroRevo::VoRemulvo {

// A figure that walks along the bars, always towards the highest point. Once all are out of view for too long, the level is lost.
class VoRemulvoLittleMan : public TrelmMono {
public:
    Ref<VoRemulvoPlayer> player;
    VoRemulvoNode pnode;                      // the bar that Move follows
    Ref<VoRemulvoPoint> resPoint, lastPoint;  // where it goes, and comes from
    int manId = 0;                            // its kind, in the table of levels
    float moveTime = 1;                       // of a step
    bool isArrived = false;                   // it stands on the finish
    float notInScreenTime = 0, maxNotInScreenTime = 3;
    bool isInScreen = true;
    bool isFail = false;  // it was lost from view
    Ref<VoRemulvoTrelmLevel> curLevel;
    List<Ref<VoRemulvoLittleMan>> mans() const;  // all of the level

    void Move1(Ref<VoRemulvoPoint> point);  // from bar to bar towards the top
    void Move(Ref<VoRemulvoPoint> point);   // along the highest bar at each point
    void InSideScreen();
    void Start() override;
    void Update() override;

private:
    void WalkTo(const Ref<VoRemulvoPoint>& point, Callback<void()> then);
    void Climb(Ref<VoRemulvoPoint> point);
    void FollowBar(Ref<VoRemulvoPoint> point);
    void Reach(const VoRemulvoPoint& point);
    Routine Appear();
    Routine SetOut();
};

}
