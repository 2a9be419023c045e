#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/quistam/Enemies.h"

namespace QuistamEnter {

// The screen of a run: the bullets left, the way done, the boss's health, and the pause.
class RunLayer : public MonoSingleton<RunLayer, BaseLayer> {
public:
    Ref<SceneObject> TeachUI, PauseUI, NormalInfo, BossInfo;
    Ref<Animation> daojishi;     // a countdown
    Ref<SceneObject> shootHead;  // pops up over who was hit
    Ref<Image> headImage;
    Ref<Text> text_X, text_Num;
    List<Ref<Font>> TipFonts;
    Ref<SceneObject> bulletDi;  // behind the bullets
    Ref<RectTransform> bulletList, content;
    List<Ref<class UIItem>> UIbulletInfos;
    Ref<Text> point, c_point, n_point;  // the level; its number, and the next one's
    List<Ref<SceneObject>> diList;      // a bar for each stage, which its name ends with
    List<Ref<Image>> sliderList;
    int _index = 0;  // the bar in use
    Ref<EnemyItem> Boss;
    int maxHp = 0;
    Ref<Image> hpSlider;
    float _timeScale = 1;  // before the pause

    static bool Paused() { return instance && instance->PauseUI->activeSelf(); }
    void OnShow(Value obj) override;
    void OnHide(Callback<void()> callback) override;
    void OnBtnListener(Ref<SceneObject> btn);
    void GetBulletInfo(int count);
    void SetBulletList(int count);
    void ReduceBullet();
    void SetTipFont(int fontIndex, Vector3 worldPosition, int number);
    void ShowHit(int fontIndex, Vector3 worldPosition, int number);  // the same, popping up anew
    void CheckSlider();
    void Update() override;

private:
    void GoOn();
};

class GameLayer : public BaseLayer {
public:
    void ShowDebug() { LogInfo("UIMgr"); }
};

// Leads back to the main screen.
class RuningDlg : public BaseDlg {
public:
    void CloseClick();
};

// A piece of a list or a bar: a bullet, a tile, or a button over the base.
class UIItem : public Component {
public:
    Ref<SceneObject> bulletShow;
    Ref<Animation> bulletAnima;
    int buildIndex = 0, buildPrice = 0;  // the base's piece
    Ref<Text> buildText;
    Ref<Image> buildSlider;
    Ref<Button> buildBtn, lockBtn;
    Ref<Animation> buildAnima, lockAnima;
    int lockIndex = 0, id = 0;

    void Info(int index);
    void restore() { Destroy(object); }
};

enum class UITalkType { Player, Enemy, Hostage };

// What somebody on the road says.
class UITalkItem : public Unit {
public:
    UITalkType type = UITalkType::Enemy;
    List<Ref<Sprite>> sprite_talks;  // two of enemies, one of hostages
    Vector2 offset{-13, 80};
    Ref<Transform> target;
    Ref<EnemyItem> enemyItem;
    bool isPlay = false;
    float timer = 0, timerTime = 0;

    void Info(UITalkType kind, Ref<Transform> who);
    void OnDGPlay();
    void restore() override;
    void LateUpdate() override;
};

// A hit's number, which goes by itself. Nothing makes one.
class TipsItem : public Unit {
public:
    float timer = 1.1f;
    void Info(int fontIndex, int number);
    void SetTipFont(int fontIndex, int number);
    void Update() override;
};

// Makes the pieces. By number: 0 a page of levels, 1 a level, 2 a page's button, 3 a bullet, 4 words, 5 and 6 the base's buttons.
class UIPool : public MonoSingleton<UIPool> {
public:
    List<Ref<SceneObject>> uiItemPrefab;
    Ref<Transform> uiTalkParents;
    List<Ref<SceneObject>> uiItemList;
    List<Ref<TipsItem>> tipsItemList;
    List<Ref<UITalkItem>> uiTalkItemList;

    Ref<SceneObject> CreateItem(int id, Ref<Transform> parent);
    Ref<TipsItem> CreateTip(Ref<Transform> parent, float x, float y, int fontIndex, int number);
    Ref<UITalkItem> CreateUITalk(UITalkType type, Ref<Transform> target);
    Ref<UIItem> CreateBuildBtn(int id);
    void SetUIItemPos(Vector3 worldPosition, Ref<RectTransform> rect);
    void RestoreAll();

private:
    Ref<SceneObject> New(int id, Ref<Transform> parent);
};

}
