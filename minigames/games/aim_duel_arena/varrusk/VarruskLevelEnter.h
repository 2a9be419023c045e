#pragma once
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"
#include "minigames/games/aim_duel_arena/varrusk/VarruskEnter.h"

namespace Varrusk {

class Board;
class Direction;
class Enemy;

// The root of a level: builds it, counts bullets, health and enemies, and ends it. Its pieces reach each other through it.
class VarruskLevelEnter : public kits::WithIns<VarruskLevelEnter> {
public:
    kits::ActionTable btnNames;
    Ref<Text> levelTitle;
    Ref<RectTransform> gunUI;  // follows the gun: ammunition, health, "reload", "clear", "LowAmmo"
    Ref<Text> bulletCount;     // this and the next three: parts of gunUI
    Ref<Transform> reloadTrans, clearTrans, gunHp;
    int gunMaxHp = 4, gunCurrHp = 4;
    Ref<SceneObject> Gun;                  // none once the level has ended
    Ref<Transform> levelParent, putTrans;  // putTrans: marks the start until the first tap
    Ref<Renderer> blackMask;               // darkens what lies behind the fight
    Ref<SceneObject> startTip, guideTrans, winEffect;
    Ref<Camera> tempCamera, tempMainCamera;  // of the screen, of the game
    Ref<Canvas> tempCanvas;
    float originOrthographicSize = 0;  // of the game's camera outside slow motion
    Ref<Template> attackWallEffect, attackPeopleEffect, attackOtherEffect, windEffect, explosionPutEffect, explosionEffect;
    Ref<Template> textTipPrefab, launchEffPrefab, enemyBullet, shellPrefab;
    Ref<Image> addBloodMask;
    List<Ref<RectTransform>> locateImgList;  // arrows towards enemies out of view
    Ref<Material> gunHurtMat, gunAddMat, gunDefaultMat;
    int perTotalCount = 16;             // bullets in a magazine
    int totalCount = 0, leftCount = 0;  // left outside the magazine, and in it
    int levelId = 1, GunId = 1;
    int hitCount = 0;  // since the last slow motion ended
    std::map<std::string, Ref<Template>> enemyLoadDic;
    bool startFlag = false;  // the player has tapped
    tq::Loader loader;
    Ref<SceneObject> tempLevelObj;
    std::string abPath = "dezororevo/varrusk/art/prefabs/gun";
    List<Ref<Direction>> directionList;
    List<Ref<Enemy>> enemyList;     // alive
    List<Ref<Board>> boardList;     // still standing
    bool equipFlag = false;         // reloads
    bool slowRecoverEquip = false;  // time comes back to normal
    float addTime = 0.05f;          // by so much a frame
    float blackTime = 0.05f;
    bool gameFlag = true;  // neither won nor lost
    List<std::string> enemyPathList;

    VarruskLevelEnter();
    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

    // ---- building ----
    void Init(int levelId, const kits::ActionTable& actions, Ref<Template> level, tq::Loader loader);
    void LoadAB(const std::string& path, Callback<void(Ref<Object>)> f);
    void InitGun(int gunLv, Vector3 position);
    void InitEnemy(int enemyType, Vector3 position, int hpValue, int lv, Vector2 moveArea, Ref<SceneObject> destroyBlock);
    int GetGunId() const { return GunId; }
    void DelaySet();
    void GameStart();
    void ShowGuide();
    void HideGuide() { guideTrans->SetActive(false); }

    // ---- play ----
    Value ClickFire(List<Value>);
    void DealyEquip();
    void DelayEquipOver();
    Value TriggerGun(List<Value> values);
    void GunChangeMaterial(bool hurtFlag, bool defaultFlag);
    void GunDefaultMaterial() { GunChangeMaterial(false, true); }
    void RemoveEnemy(Ref<Enemy> enemy);
    void RemoveBoard(Ref<Board> board) { boardList.Remove(board); }
    void RemoveDirction();  // no zone steers the camera
    List<Ref<Transform>> GetAroundEnemy(Vector3 point, float distance) const;
    void MaskOperation(bool darken);
    void Pace(float timeScale);  // the only way to change it: a paused host keeps its own
    Ref<SceneObject> GetGun() const { return Gun; }
    bool IsStart() const { return startFlag; }
    void GameFail();
    void DelayFail();
    void GameSuccess();

    // ---- what is shown ----
    void WorldToRect(Vector3 point, Ref<RectTransform> element) const;
    bool IsInScreen(Vector3 point) const;
    void SetLocate();
    void TextTip(Vector3 point, const std::string& text, bool rage, bool head);
    void BulletShell(Vector3 point, Vector3 direction, float angleZ);
    void EnemyLaunchBullet(Vector3 point, Vector3 direction);
    void LaunchEffect(Ref<Transform> parent, Vector3 point);
    void ExplosionEffect(Vector3 point) { Instantiate(explosionEffect, {point.x, point.y, -1}, {}, transform); }
    void AttackPeople(Vector3 point) { Instantiate(attackPeopleEffect, {point.x, point.y, -1}, {}, levelParent); }
    void AttackWall(Vector3 point) { Instantiate(attackWallEffect, point, {}, levelParent); }
    void AttackOther(Vector3 point) { Instantiate(attackOtherEffect, point, {}, levelParent); }

private:
    Routine Reload();
    void ShowBullets();
    void ChangeBoards();
    void HideArrows();
    Ref<Transform> GunModel() const;

    std::map<std::string, List<std::function<void(Ref<Template>)>>> waiting_;  // enemies whose template isn't there yet
    bool listed_ = false;                                                      // the three lists are filled
    float pace_ = 1;                                                           // of time, as the game wants it
    bool unpaced_ = false;                                                     // the host was paused then
    bool dark_ = false;                                                        // blackMask is, or is on its way
};

inline Ref<VarruskLevelEnter> Root() { return VarruskLevelEnter::Ins(); }

// Where the level's own pieces come from.
class LevelPut : public Component {
public:
    Ref<Transform> gunPutTrans;  // may be missing: marks the start
    Ref<Transform> gunInitPos;
    void Awake() override;
};

class ResourceMgr : public Component {
public:
    List<Ref<SceneObject>> prefabList;
};

}
