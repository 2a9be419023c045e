#pragma once
#include "engine/draw/text-mesh.h"
#include "minigames/games/app_shell_a/quistam/meta/Wheel.h"

// A figure that hops round a ring of sixteen squares as the die says. Nothing opens it.
namespace QuistamEnter {

enum class DiceItemType { People, Cube, OriPoint, DiceGo, Flag };
enum class DiceRewardType { Diamond, Gold, Hammer };

// What a square pays.
class DiceReward : public Component {
public:
    DiceRewardType type{};
    int rewardNum = 0;
    Ref<TextMesh> text_addNum;
    int amount() const;  // grows with each full round
    void RefreshRewardNum();
    void Start() override { RefreshRewardNum(); }
};

// A square, the start among them, or the figure.
class DiceItem : public Component {
public:
    DiceItemType type = DiceItemType::Cube;
    float downLength = 0.3f;
    Vector3 ItemDirection;  // where the figure looks from here
    Vector3 oriPos, oriScale;
    Ref<DiceReward> diceReward;
    Ref<Material> mat_Self;

    void PopIn();
    void Rise();
    void Colour(float saturation, float seconds);
    void DiceItemDown(bool end);
    void Awake() override;
    void OnEnable() override;
};

// Tells what a square has paid.
class DiceRewardTip : public Component {
public:
    List<Ref<SceneObject>> array_tips;
    Ref<Text> text_addNum;
    Ref<Transform> Dice_ren;
    Ref<Camera> camera_world;
    void GetRewardTip(DiceRewardType type, int amount);
    void OnEnable() override { transform->localScale({}); }
};

// The die, whose faces are pictures.
class DiceGoCtr : public Component {
public:
    Ref<Animation> ani;
    Ref<DiceItem> diceItem;
    Ref<Material> mat;
    List<Ref<Texture>> DiceSprites;
    void ShowFace(int number);
    void PlayThrowAudio() { PlaySound(SoundId::DiceThrow); }  // by its clip
};

class DiceDemo : public MonoSingleton<DiceDemo> {
public:
    bool isTest = false;  // dice without end
    List<Ref<DiceItem>> list_ChessItem;
    List<Ref<SceneObject>> list_Num;
    float totalDisTime = 0.8f;
    Ref<DiceGoCtr> DiceGo;
    Ref<DiceItem> People, Flag;
    Ref<ParticleSystem> go_Caidai;
    int startIndex = 0, goNum = 0, tempGoNum = 0;  // where the figure stood at first and stands now; the last throw

    void PlayDice();
    Routine Colours();  // come back to all squares
    void OnEnable() override;
    void OnDisable() override;

private:
    Routine PopInAll();
    Routine Roll();
    Routine PeopleGo();
    void Hop(bool last);
};

class DiceDlg : public BaseDlg {
public:
    Chests chests;
    Ref<Button> PlayBtn;
    Ref<SceneObject> go_DiceDemo, numLightWava, playBtnLightWave, buyDiceBtn;
    Ref<Image> image_Progress;
    Ref<Text> text_ProgressNum, text_DiceNum, text_DiceInfo;
    Ref<Toggle> autoToggle;
    Curve cure_EndDown = Curve::Linear(0, 0, 1, 1), cure_EndJump = cure_EndDown;  // how the last square sinks, and the last hop
    Ref<DiceRewardTip> diceRewardTip;
    bool isDiceAutoPlay = false, isCanPlay = false, isPlaying = false;

    void OnShow(Value obj) override;
    void OnHide() override;
    void OnBtnListener(Ref<SceneObject> button);
    void RefreshProgress(int laps);
    void RefreshDiceNum(int delta);
    void IsNeedBuyDice(bool animate);
    void OnDicePlayBtn();
    void SetToggleState(bool on);
    void SetPlayBool();
    void SetPlayBtnLightWave(int state);
    void FreshGot() { chests.Fresh(AppData::Instance().NowProgressNum); }
    void Ref_() { chests.Label(); }
    void Reward();

private:
    void FlyDice(int count);
};

// On the switch: its knob slides to the side that is on.
class DiceAutoToggle : public Component {
public:
    Ref<RectTransform> CheckPoint;
    float moveLength = 30, onPosX = 0, offPosX = 0;
    void CheckPointMove();
    void Awake() override;
    void OnEnable() override;

private:
    float goal() const;
};

// On a panel: shows something while that is open.
class DicePanel : public Component {
public:
    Ref<SceneObject> go_Dice;
    void OnEnable() override { go_Dice->SetActive(true); }
    void OnDisable() override {
        if (go_Dice) go_Dice->SetActive(false);
    }
};

// For the clip of the play button.
class DicePlayBtnLightWave : public Component {
public:
    void SetPlayBtnLightState(int state);
};

}
