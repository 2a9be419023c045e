#pragma once
#include "engine/animation/2d/armature.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/aim_duel_arena/hastervin/HastervinEnter.h"
#include "minigames/games/aim_duel_arena/hastervin/Weapon.h"
#include "minigames/kits/small/FollowCamera.h"

namespace Hastervin {

// The root of the game: it builds the level, says whose turn it is, takes the health and decides the duel.
// Who loses the last of it is not out at once: the other side first gets a final blow.
class HastervinLevelEnter : public kits::WithIns<HastervinLevelEnter> {
public:
    Turn state = Turn::NONE;
    List<Ref<Template>> rolePrefabList, weaponPrefabList;  // the second by WeaponType
    Ref<Transform> levelParent;

    // The screen.
    Ref<Transform> startAnim;  // the introduction of both, with "player", "enemy" and "VS"
    Ref<Image> startIcon1, startIcon2, playerImg, enemyImg, playerHpImg, enemyHpImg;
    Ref<Text> startName1, startName2, levelText;
    Ref<SceneObject> guidePanel, fingerTip, lastMask;  // lastMask: darkens it for the final blow
    Ref<Transform> headTips, roleTips, lastTips;       // banners: head shot, turn, final blow
    Ref<Transform> playerDistance, enemyDistance;      // how far each is from what flies towards it
    Ref<Transform> tempCanvas;
    Ref<Template> textTipPrefab, groundEffect;
    Ref<Armature> failAnimtion;  // carries a beaten player off
    Ref<SceneObject> winEffect;
    Ref<Camera> tempMainCamera, tempUICamera;

    float playerHp = 0, playerMaxHp = 0, playerAtk = 0, enemyHp = 0, enemyMaxHp = 0, enemyAtk = 0;
    Ref<Transform> player, enemy;
    RoadType rodeType = RoadType::Orange;
    int levelId = -1;
    kits::ActionTable btnNames;

    List<Vector3> weaponPosList{{0, -0.13f, 0}, {-0.071f, -1.195f, 0}, {0, -0.1f, 0}};  // in the hand, by WeaponType
    List<float> weaponAngList{-90, -3, -56};
    List<std::string> groundEffColor1{"#832912", "#064818", "#8C2137"}, groundEffColor2{"#DC5530", "#0FB2A1", "#A989B7"};  // by RoadType
    float missDistance = 5, bombArea = 2;

    bool gameFlag = true;      // undecided
    std::string currTags;      // what the first arrow of this shot has hit
    Ref<Transform> lastTrans;  // who is out of health
    bool successFlag = false;  // and that is the enemy
    bool lastAttack = false;   // the final blow is under way
    bool BombOver = false;     // a blast did it
    Tween seqs, headSeq;       // of the banners

    void OnDestroy() override { EventMgr::DelEventAll(); }

    void Init(int levelId, const kits::ActionTable& btnNames, Ref<Template> field);
    void InitStart();
    void StartAnimation();
    void GameStart();
    void ShowGuide();
    void DelayShowFinger() { fingerTip->SetActive(true); }
    void CloseFingerTip();
    int GetLevelId() const { return levelId; }
    Ref<Transform> GetPlayer() const { return player; }
    Ref<Transform> GetEnemy() const { return enemy; }
    Ref<Transform> InitWeapon(WeaponType type, Ref<Transform> parent);

    void AttackOver(Turn shooter);
    void SetRoleTip();
    void SetShowDistance(float cameraX);
    void SetBowTarget(bool isPlayer, const std::string& tag);
    bool HasNewTarget() const { return !currTags.empty(); }
    void SetBlood(const std::string& tag, WeaponType weapon, TriggerType hit, bool blast);
    void BombForce(Vector3 position, TriggerType shooter);
    void JudgeMiss(Turn shooter, Ref<Transform> weapon);
    void ColliderHead();
    void TextTip(Vector3 position, const std::string& text);
    void TweenTo(float delay, Ref<Transform> at, const std::string& text);
    void GoundEffect(Vector3 position);
    float GetAngles() const;
    int GetExactPro() const { return GameData::levelData[levelId - 1].exactPro; }

    Ref<Transform> GetLastTransform();  // who is out of health, if any; then the final blow begins
    void DelayNext();
    bool IsLastAttack();  // whether that has been dealt; then the duel is decided
    void GameSuccess();
    void GameFail();
    void DelaySuccess();
    void DelayFail();
    void GiveUp();  // by the host

private:
    void FirstTurn();
    void OnGuideRead();
    void HideDistances();
    void Hurt(float& hp, float maxHp, float damage, Ref<Image> bar, Ref<Transform> role);
    void CarryOff();

    int tips_ = 0;  // numbers that still rise
};

inline Ref<HastervinLevelEnter> Root() { return HastervinLevelEnter::Ins(); }

// Follows a fighter or a weapon, and sees more the further a shot is drawn.
class FixedFollowCamera : public kits::WithIns<FixedFollowCamera, kits::FollowCamera> {
public:
    Ref<Camera> cameras;
    bool backView = false;     // on the way back to the usual view
    Vector2 viewArea{60, 80};  // degrees, without and with full power
    float backSpeed = 2;       // degrees a frame
    Vector2 posYArea{-4, 4};

    void Awake() override;
    void Start() override;
    void LateUpdate() override;
    void SetTarget(Ref<Transform> target, float smoothTime, bool backView);
    void SetView(float power) { cameras->fieldOfView = viewArea.x + (viewArea.y - viewArea.x) * 0.01f * power; }

protected:
    Vector3 Aim() const override;
};

}
