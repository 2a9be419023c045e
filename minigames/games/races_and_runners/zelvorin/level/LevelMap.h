#pragma once
#include "engine/draw/assets/mesh.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/zelvorin/base/SavedData.h"

// A map of the levels: markers along a winding route, and a camera that is dragged along it.
namespace ZelvorinEnter {

class LevelEventClick : public Component {
public:
    int level = 1;
    Ref<SceneObject> mode;             // its body,
    List<Ref<Material>> matList;       // locked, reached, or the present one
    List<Ref<SceneObject>> digitList;  // places for one, two and three digits
    List<Ref<Mesh>> meshList;          // 0 to 9
    Ref<SceneObject> lockGo, bonusGo, bonusGo_Broken, bossGo, selectEffect;

    void InitData(int level);
    void RefreshInfo(bool isFlag);  // true: it takes no more clicks
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(PointerEvent&) override;

private:
    void ShowDigits(bool locked);
    Routine Choose();

    Ref<SceneObject> bossMode;
    bool isTrigger = false;
};

class MapBehaviour : public WithInstance<MapBehaviour> {
public:
    List<Ref<Transform>> pointTrans;  // of each level
    Ref<SceneObject> levelGo;
    Ref<Transform> parentTrans;
    List<Ref<LevelEventClick>> levelList;
    int number = 10;  // of the camera's stops between two levels
    int startId = 3;  // it follows the points from here on

    void CreateLevelInfo();
    List<Vector3> GetRoutePosition() const;
    List<Vector3> GetCurveRoutePosition() const;
    int GetCurRouteId(int targetLevel) const { return number * (targetLevel - startId - 1); }
    int GetIntervalLength() const { return number; }
    void Start() override { CreateLevelInfo(); }
};

class MapCameraFollow : public WithInstance<MapCameraFollow> {
public:
    float distance = 0, height = 0, smoothness = 0.2f;
    float speed = 0.05f;  // stops a pixel
    bool isFollow = false;
    int curPositionId = 0;

    void InitCameraStatue();
    void SetCameraTargetVec(int addId);
    void SetCameraFollowStatue(bool flag) { isFollow = flag; }
    void Awake() override;
    void OnEnable() override;
    void Update() override;

private:
    Vector3 camTarget, velocity, offsetVec, cameraStartPos;
    List<Vector3> routeList;
    float mouseBegin_Y = 0;
};

class MapPanel : public Component {
public:
    Ref<Text> goldText;
    void OnEnable() override { goldText->text(Common::ConvertIntToString(CurrencyMgr::Instance().GetGold())); }
};

// One of five levels in a strip; each fifth brings a bonus.
class LevelItemShow : public Component {
public:
    int levelIndex = 1, showLevel = 1;  // its place, and its level
    Ref<Text> levelText;
    Ref<SceneObject> indicatorGo, bounsLevelIcon;
    Color selectColor;
    void OnEnable() override;
};

// ---- how far a daily race went ---------------------------------------------------------------------------------------------------------

class DailyRace : public Component {
public:
    Ref<Image> dailyFillImage;
    void OnEnable() override;
};
class DailyResultPanel : public Component {
public:
    Ref<Image> dailyFillImage;
    Ref<Text> dailyPercentText;
    Ref<SceneObject> _dlg;
    void Btn_OnVedioAgainClick() { LogInfo("看广告得机会.........."); }
    void Btn_OnReturnMainwindowClick();
    void OnEnable() override;
};

}
