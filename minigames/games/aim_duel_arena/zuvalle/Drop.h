#pragma once
#include "engine/draw/lines.h"
#include "engine/draw/sprite.h"
#include "minigames/games/aim_duel_arena/zuvalle/Kit.h"

namespace Zuvalle {

class RoleBehaviour;

// A piece of jelly that lies about. A blob that touches it throws out a line, reels it in and grows.
class Drop : public Component {
public:
    enum class ELineState { None, Fetch, Pull };  // free, the line reaches out, the drop comes in

    Ref<LineRenderer> mColorLine, mHeightLine;  // the same line in both of the jelly's pictures
    Ref<SpriteRenderer> mColorSprite, mHeightSprite;
    float mConnectSpeed = 20;      // of the line's end
    int mGroupID = 0;              // with which it was scattered
    Ref<RoleBehaviour> mRole;      // who pulls it,
    Ref<Transform> mAttractTrans;  // and the head or cell that it comes to
    ELineState mLineState = ELineState::None;
    float mConnectLength = 0;
    int mScore = 0;

    bool IsAttracting() const { return mLineState != ELineState::None; }
    Ref<Transform> AttractTrans() const { return mAttractTrans; }
    int Score() const { return mScore; }
    void Score(int v) { mScore = v; }
    int GroupID() const { return mGroupID; }
    void GroupID(int v) { mGroupID = v; }

    void StartAttract(Ref<RoleBehaviour> role, Ref<Transform> target);
    void SetEmptyDrop(Color color);  // free again
    void LateUpdate() override;

private:
    void Step(float seconds);
    void Arrive();
    void ShowLines(bool shown);
    void PlayEffect();
};

}
