#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

// What the player sees and hears beside the course.
namespace Celdomar {
using namespace engine;

// Where a point of the world lies on a canvas, as an anchored position. None: it is behind the camera.
std::optional<Vector2> PointOnCanvas(Ref<Camera> camera, Ref<RectTransform> canvas, Ref<RectTransform> ui, Vector3 world);

class BattleView : public Component {
public:
    Ref<Text> Text_LV;
    Ref<SceneObject> Text_Tip;

    void ShowLv(int lv) { Text_LV->text(Format("{}", lv)); }
    void ShowTip() { Text_Tip->SetActive(true); }
    void HideTip() { Text_Tip->SetActive(false); }
};

// The score over her head, with the name of her looks and a mark at what wins.
class HpBar : public Component {
public:
    Ref<Image> hpBar;
    Ref<Text> hpText;
    Ref<Image> tar;
    Ref<Sprite> imange1, imange2, imange3, imange4, imange5;  // the bar's picture in each clean layer

    void SetupHp(float currentHp, float maxHp, int curCleanLayer);
    void LangToText(int ID, const std::string& des);
    void setTarget(float currentTar, float maxHh);
};

// A change of the score. Those that follow each other quickly add up.
class HpTip : public Component {
public:
    Ref<Animator> mani;
    float lsatPlayTime = -1, lastHp = 0;
    Ref<Text> text;

    void aniShow(int num);
};

class HpTipMgr : public Component {
public:
    Ref<HpTip> addHpTip, minusHpTip;
    Vector2 add_Def{100, 80}, minus_Def{-100, 80};  // from the runner
    bool isReseating = false;                       // a series counts up
    Ref<Transform> mTarget;                         // beside whom
    int mTargetCount = 0, mCount = 0;

    void showTipNormal(Ref<Transform> player, int demage);
    void showTipReseating(Ref<Transform> player, int demage, float total);
    void showTipSingle();
    void showTip(Vector3 pos, int demage);
    void OnReSet() { isReseating = false; }
};

// Behind and above the runner; it turns with her.
class FollowCamera : public kits::WithInstance<FollowCamera> {
public:
    float distanceUp = 10, distanceAway = 10;
    Ref<Transform> _target;
    bool canFollow = false;

    void SetTarget(Ref<Transform> tar, bool follow);
    void OnLateUpdate();
};

class SoundManager : public kits::WithInstance<SoundManager> {
public:
    Ref<AudioSource> mOneShotSource;
    Ref<AudioClip> game_win, game_lose, player_dead, trigger_spring, buff_common, buff_chumaogao, buff_clean_man, buff_locker_room,
        debuff_cao, debuff_dirty_man, debuff_locker_room, debuff_zhanmaotang;

    void PlayWin() { mOneShotSource->PlayOnce(game_win); }
    void PlayLose() { mOneShotSource->PlayOnce(game_lose); }
    void Play_Dead() { mOneShotSource->PlayOnce(player_dead); }
    void PlayTrigger_spring() { mOneShotSource->PlayOnce(trigger_spring); }
    void PlayBuff_common() { mOneShotSource->PlayOnce(buff_common); }
    void PlayBuff_chumaogao() { mOneShotSource->PlayOnce(buff_chumaogao); }
    void PlayBuff_clean_man() { mOneShotSource->PlayOnce(buff_clean_man); }
    void PlayBuff_locker_room() { mOneShotSource->PlayOnce(buff_locker_room); }
    void PlayDebuff_cao() { mOneShotSource->PlayOnce(debuff_cao); }
    void PlayDebuff_dirty_man() { mOneShotSource->PlayOnce(debuff_dirty_man); }
    void PlayDebuff_locker_room() { mOneShotSource->PlayOnce(debuff_locker_room); }
    void PlayDebuff_zhanmaotang() { mOneShotSource->PlayOnce(debuff_zhanmaotang); }
};

}
