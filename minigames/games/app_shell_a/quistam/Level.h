#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/quistam/Enemies.h"
#include "minigames/games/app_shell_a/quistam/Obstacles.h"

// A level: one road of roofs, with all that stands on it.
namespace QuistamEnter {

// Starts and clears a level, and has the sky drift by while he runs.
class GameInfo : public MonoSingleton<GameInfo> {
public:
    List<Ref<Material>> material_Hostage, enemyMat, enemyMat_bai;  // of hostages, of enemies, and theirs while they flash
    Ref<Camera> BgCamera;
    List<Ref<Sprite>> maskSprites, sceneSprites, skins, TankSprites;  // pictures of tasks, stages, costumes and guns
    List<Ref<Sprite>> headSprites;                                    // over who was hit: two for a body, one for a head
    Ref<SceneObject> CundangAnima;                                    // the mark of a checkpoint
    List<Ref<SceneObject>> cundangList;
    Ref<SceneObject> lighting_day, lighting_night;
    Ref<Image> Bg;
    List<Ref<Sprite>> bgList, yunList;  // skies and clouds, by the level
    List<Ref<Image>> Yun;               // two clouds
    float _speed = 1;
    List<Ref<SceneObject>> death;  // who falls: an enemy by his looks, 9 and 10 the bosses, from 11 on hostages
    List<Ref<SceneObject>> deathObjList;
    Ref<Material> material;  // it blinks
    bool isHostageDead = false;
    bool isLvShoot = true;  // the gun is good enough for this level
    bool isAdUp = false;

    void StartGame();
    void DesAllDead();
    void MakeRoom(Vector3 at);  // for a winner: who still falls on him flies aside
    void ShowDay(bool day);
    void Start() override { StartGame(); }
    void Update() override;

private:
    bool isC = false;      // it fades in
    bool isFirst = false;  // the second cloud drifts too
};

// On the root of a road.
class RoadItem : public Unit {
public:
    int p_Num = 1;                                    // the stage that the run's bar shows
    Ref<Transform> End, relivePos, enemyPos, obsPos;  // where it is won; below the others: checkpoints, people, things
    List<Ref<BoxCollider>> jumpTriggerList;           // against a boss they open one after the other

    void Info();
};

class RoadPool : public MonoSingleton<RoadPool> {
public:
    List<Ref<SceneObject>> roadList;  // a road for each level
    List<Ref<RoadItem>> createRoadList;
    List<Ref<Transform>> reliveList;
    Ref<Transform> End;
    int p_Num = 1;
    List<Ref<BoxCollider>> jumpList;
    Ref<EnemyItem> tempEnemy;  // the boss

    Ref<RoadItem> CreateOne(Vector3 position, int index);
    void DesObjAll() { RestoreEach(createRoadList); }
};

// A checkpoint's booth, dark until he has passed.
class Phonebooth : public Component {
public:
    Ref<SceneObject> noPassShow, passShow, _noPassObj, _passObj;
    void PassShow() { Show(true); }
    void NoPassShow() { Show(false); }
    void OnEnable() override { NoPassShow(); }
    static void Pass(Ref<Transform> checkpoint);

private:
    void Show(bool passed);
};

// The mark over a checkpoint, which fades.
class CundangAnima : public Component {
public:
    Ref<Material> material;
    int t = 0;
    void OnEnable() override;
    void Update() override;
};

// A tall screen sees more above and below.
class CameraFit : public Component {
public:
    void Start() override;
};

// Two markers without a rule.
class Point : public Component {};
class OutPoint : public MonoSingleton<OutPoint> {  // shown while something hangs below
public:
    Ref<Transform> outPointParent;
    void Update() override { outPointParent->object->SetActive(outPointParent->childCount() > 0); }
};

}
