#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"
#include "minigames/games/races_and_runners/zelvorin/player/Avatar.h"

namespace ZelvorinEnter {

// Gold and stamina are added, a skin is owned and worn; then a tip tells it.
void GiveAward(AwardType type, int number);

// Puts a copy of a body below a place on a screen, for the one that stood there.
void ShowBody(Ref<SceneObject>& mode, Ref<Transform> parent, int index);
Ref<Sprite> TrailIcon(int index);
Ref<Sprite> GunIcon(int index);

// A row of the tip, for one kind of reward.
class AwardTypeItem : public Component {
public:
    AwardType awardType = AwardType::Gold;
};

// Shows what was just received.
class AwardTip : public Dlg {
public:
    List<Ref<AwardTypeItem>> awardItemList;
    Ref<Text> goldText, powText;
    Ref<AvatarControl> trailMode;  // a figure that shows a trail
    Ref<Transform> partentTrans;   // where a body stands
    Ref<Image> trailImage;

    void Btn_OnExitClick();
    void OnEnable() override;

protected:
    void OnParam(const Params& p) override;

private:
    AwardMessage _awardMessage;
    Ref<SceneObject> modeGo, _trail_L, _trail_R;
};

}
