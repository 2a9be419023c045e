/*
 * Sets a match up, keeps account of what is on the arena and decides how it ends. Init builds the
 * player, the computer's leaders and the free archers while the state is Ready, and
 * StartBattleMode lets them loose. GameWin and GameFail act only in Battle and leave it at once,
 * so the first verdict stands. Targets are found by id or at random through the maps here, so
 * whatever appears must be entered in them and whatever goes must be taken out.
 */
#include "minigames/games/arena_battles/mandrove/GameMgr.h"
#include "minigames/games/arena_battles/mandrove/CameraBehaviour.h"
#include "minigames/games/arena_battles/mandrove/MandroveEnter.h"
#include "minigames/games/arena_battles/mandrove/UIPanel.h"

DESCRIBE(Mandrove::EGameState) { VALUES(Ready, Battle, Over) }
DESCRIBE(Mandrove::GameMgr, engine::Object) {
    STATE(CurGameState, mTmpRobotlObj, mPlayerObj, mPlayerRobot, mEnemyList, mBornPosList, mAllyBornPosList, mBuffObj)
    VIEWS(Instance)
    METHODS(StartBattleMode, GameTimeOut, GameWin, GameFail, OnGameBackEvent, GetRandomAlly, GetAllyByID, GetRobotByID, GetPlayerRobot)
}

namespace Mandrove {

constexpr Vector3 OutOfSight{0, -4000, 0};
constexpr int SpawnReach = 90, NearReach = 30;                    // half the width of where things appear
constexpr float FreeMiddle = 40, Spacing = 30, ArcherMiddle = 5;  // no leader, no archer appears so near to the player
constexpr int PlayerColor = 1, CrateReach = 97;
constexpr float CrateHeight = 0.3f, BuffHeight = 0.9f;

static Ref<Transform> Arena() { return MandroveEnter::Instance()->mLvGameObj->transform; }
static Ref<SceneObject> FromPool(const std::string& name) { return PrefabPoolManager::Instance->Get(BundleLoader::PrefabFullPath(name)); }

// Draws whole coordinates until the test accepts a place. A reach of 90 gives -90 to 89, as an
// integer range leaves out its upper end. The cap on tries keeps a crowded arena from looping
// forever, at the price that the place returned may break the rule.
static Vector3 DrawPlace(int reach, auto fits) {
    constexpr int MostTries = 1000;
    Vector3 place;
    for (int i = 0; i < MostTries; ++i) {
        place = {float(Random::Range(-reach, reach)), 0, float(Random::Range(-reach, reach))};
        if (fits(place)) break;
    }
    return place;  // on a full arena the last one
}

// ---- the set-up ------------------------------------------------------------------------------------------------------------------

void GameMgr::Init() {
    CurGameState = EGameState::Ready;
    // Leftovers must go before anything is built: DrawBornPositions only tops its lists up, so old
    // places would be used again.
    CleanData();
    mTmpRobotlObj = BundleLoader::LoadPrefab(Const::O_Robot);
    mTmpRobotlObj->transform->SetParent(Arena());
    mTmpRobotlObj->transform->position(OutOfSight);

    mPlayerRobot = BuildRobot({});
    mPlayerObj = mPlayerRobot->object;
    // This and the colour are set before AddAlly, which passes the colour on to the archer and
    // treats the player's ring differently.
    mPlayerRobot->mIsPlayer = true;
    mPlayerRobot->mColorIndex = PlayerColor;
    mPlayerRobot->mName = Const::PlayerName;
    mPlayerRobot->mPrefabName = Const::O_Ally_3;
    mPlayerRobot->AddAlly(BuildAlly(Const::O_Ally_3, {}));
    CameraBehaviour::Instance->SetFollow(mPlayerRobot);
    mPlayerObj->AddComponent<MoveBehaviour>()->InitRole(GlobalConfig::GetPlayerSpeed());
    UIPanel::Instance->RegisterPlayerInfoItem(mPlayerRobot->mTeamId, mPlayerRobot->mName,
                                              TeamBehaviour::Instance->GetColorByIndex(PlayerColor, Const::LEVEL_0), true);

    DrawBornPositions();
    auto level = LevelMgr::Instance()->GetLevelInfo();
    for (int i = 0; i < level->m_normalCounts; ++i)
        BuildEnemy(mBornPosList[i], EAIType::Simple, Const::LEVEL_1, Const::O_Ally_1, level->m_normalRange);
    // Hard leaders take their places from the back of the list, so they never share one with the
    // normal ones: with 3 normal and 2 hard, the normal get 0 to 2 and the hard 4 and 3.
    for (int i = 0; i < level->m_hardCounts; ++i)
        BuildEnemy(mBornPosList[mBornPosList.count() - 1 - i], EAIType::Normal, Const::LEVEL_2, Const::O_Ally_2, level->m_hardRange);
    for (int i = 0; i < level->m_whiteCounts; ++i) PutEmptyAlly(mAllyBornPosList[i]);
}

// Enters the copy under its object's id, which is the team id too, so the map and the info items
// on the screen find a leader by the same number.
Ref<RobotBehaviour> GameMgr::BuildRobot(Vector3 position) {
    auto robot = Instantiate(mTmpRobotlObj, position, mTmpRobotlObj->transform->rotation(), Arena())->GetComponent<RobotBehaviour>();
    robot->mTeamId = robot->object.id();
    mRobotMap[robot->mTeamId] = robot;
    return robot;
}

void GameMgr::BuildEnemy(Vector3 position, EAIType type, int level, const char* archers, const std::string& range) {
    auto robot = BuildRobot(position);
    robot->object->AddComponent<EnemyBehaviour>()->InitAI(type);
    mEnemyList.Add(robot);
    // Level and colour have to be known before the archers join, because AddAlly dresses each
    // newcomer by them.
    robot->mlevel = level;
    robot->mColorIndex = TeamBehaviour::Instance->GetSkinIndex();
    robot->mName = StringU::GetRandomString();
    robot->mPrefabName = archers;
    const auto ends = EnemyBehaviour::Numbers(range, 2);
    // One is added to make the upper end possible: ends of 3 and 5 give 3, 4 or 5 archers.
    for (int count = Random::Range(ends[0], ends[1] + 1); count > 0; --count) robot->AddAlly(BuildAlly(archers, position));
    UIPanel::Instance->RegisterPlayerInfoItem(robot->mTeamId, robot->mName,
                                              TeamBehaviour::Instance->GetColorByIndex(robot->mColorIndex, level), false);
}

void GameMgr::DrawBornPositions() {
    auto level = LevelMgr::Instance()->GetLevelInfo();
    while (mBornPosList.count() < level->m_normalCounts + level->m_hardCounts)
        mBornPosList.Add(DrawPlace(SpawnReach, [&](Vector3 place) {
            // Tested against the places already kept, so each new one looks for room among those
            // before it; the player starts in the middle.
            auto apart = [&](Vector3 other) { return Vector3::Distance(place, other) >= Spacing; };
            return place.length() > FreeMiddle && std::ranges::all_of(mBornPosList, apart);
        }));
    // The first places lie near the middle and the rest anywhere. For 10 free archers that makes 6
    // near and 4 anywhere. Even for none there is one of each, so BuildEmptyAlly has a place to
    // draw from.
    auto archer = [&](int reach) { mAllyBornPosList.Add(DrawPlace(reach, [](Vector3 place) { return place.length() > ArcherMiddle; })); };
    while (mAllyBornPosList.count() <= level->m_whiteCounts / 2) archer(NearReach);
    do archer(SpawnReach);
    while (mAllyBornPosList.count() < level->m_whiteCounts);
}

// ---- what comes and goes -----------------------------------------------------------------------------------------------------------

Ref<AllyBehaviour> GameMgr::BuildAlly(const std::string& prefabName, Vector3 position) {
    auto archer = FromPool(prefabName);
    archer->transform->position(position);
    // An archer of a ring is moved by its leader, so wandering on its own is switched off where it
    // has that component.
    if (auto wandering = archer->GetComponent<AllyMoveBehaviour>()) wandering->SetAble(false);
    return archer->GetComponent<AllyBehaviour>();
}

void GameMgr::BuildCrate(Vector3 position) {
    auto crate = FromPool(Const::O_Crate);
    crate->transform->SetParent(Arena());
    // A crate asked for at x 99 lands at 97, and the height of the given place is dropped for the
    // fixed one.
    crate->transform->position(
        {MathUtil::Clamp(position.x, -CrateReach, CrateReach), CrateHeight, MathUtil::Clamp(position.z, -CrateReach, CrateReach)});
    mCrateDict.emplace(crate.id(), crate);
}

void GameMgr::RecycleCrate(Ref<CrateBehaviour> crate) {
    if (crate->mAllyState != AllyState::Die) return;
    // Out of the map before it goes to the pool, or GetRandomAlly could still offer it to a leader
    // as a target.
    mCrateDict.erase(crate->object.id());
    PrefabPoolManager::Instance->Recycle(crate->object);
}

void GameMgr::BuildEmptyAlly() {
    // Works only during the battle, which is why the set-up calls PutEmptyAlly directly. Places
    // are used again, so two archers may appear at the same one.
    if (CurGameState == EGameState::Battle) PutEmptyAlly(mAllyBornPosList[Random::Range(0, mAllyBornPosList.count())]);
}

void GameMgr::PutEmptyAlly(Vector3 position) {
    auto archer = FromPool(Const::O_Ally);
    archer->transform->SetParent(Arena());
    archer->transform->position(position);
    archer->NeedComponent<AllyMoveBehaviour>()->GameStart();
    mEmptyAllyDict.emplace(archer.id(), archer);
}

void GameMgr::BuildBuff() {
    // One pickup at a time: a call does nothing while mBuffObj still holds one.
    if (CurGameState != EGameState::Battle || mBuffObj) return;
    mBuffObj = BundleLoader::LoadPrefab(Const::O_Buff_Speech);
    mBuffObj->transform->SetParent(Arena());
    mBuffObj->transform->position(
        {float(Random::Range(-SpawnReach, SpawnReach)), BuffHeight, float(Random::Range(-SpawnReach, SpawnReach))});
}

void GameMgr::RemoveRobot(Ref<RobotBehaviour> robot) {
    // A leader that is null or already out of the map is passed over, so a repeated call changes
    // nothing.
    if (!Registered(robot)) return;
    mRobotMap.erase(robot->mTeamId);
    mEnemyList.Remove(robot);
    // RemoveAlly leads here when a ring has lost its last archer, so the player loses right then
    // and not when the time is up.
    if (robot == mPlayerRobot) GameFail();
}

// ---- who is where ------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> GameMgr::GetRandomAlly(float probability) const {
    // A probability of 0.3 picks the free archers in about three of ten calls. The other map is
    // not tried when the picked one is empty, so null can come back while crates still lie about.
    auto& from = Random::Value() <= probability ? mEmptyAllyDict : mCrateDict;
    return from.empty() ? nullptr : std::next(from.begin(), Random::Range(0, int(from.size())))->second;
}

Ref<SceneObject> GameMgr::GetAllyByID(int id) const {
    for (auto all : {&mEmptyAllyDict, &mCrateDict})
        if (auto found = all->find(id); found != all->end()) return found->second;
    return {};
}

Ref<RobotBehaviour> GameMgr::GetClosestTargetRole(Ref<RobotBehaviour> robot) const {
    Ref<RobotBehaviour> closest;
    float least = Infinity;
    if (!robot || !robot->mIsAlive) return {};
    for (auto& [id, other] : mRobotMap) {
        // The player counts like any other leader here; only the asker itself and the fallen are
        // left out.
        if (!other || other == robot || !other->mIsAlive) continue;
        // Squares keep the order of distances, 9 before 16 as 3 before 4, so no root is needed to
        // compare them.
        const float distance = (other->transform->position() - robot->transform->position()).lengthSquared();
        if (distance < least) {
            least = distance;
            closest = other;
        }
    }
    return closest;
}

Ref<RobotBehaviour> GameMgr::GetRobotByID(int id) const {
    auto found = mRobotMap.find(id);
    return found == mRobotMap.end() ? nullptr : found->second;
}

// ---- fights and the crown ------------------------------------------------------------------------------------------------------------

void GameMgr::SendArrow(Ref<RobotBehaviour> one, Ref<RobotBehaviour> two) {
    auto fights = [this](auto& robot) { return Registered(robot) && robot->mIsAlive && !robot->mAllyList.empty(); };
    if (!fights(one) || !fights(two)) return;
    // Needs a ring that is not empty, which the check above has made sure of.
    auto any = [](auto& robot) { return robot->mAllyList[Random::Range(0, robot->mAllyList.count())]; };
    auto first = any(one), second = any(two);
    // If either of the drawn archers is not in its ring's order, nobody shoots this time.
    // EnemyBehaviour calls again at the next fixed step while the rings still overlap, and new
    // ones are drawn.
    if (first->mAllyState != AllyState::Organize || second->mAllyState != AllyState::Organize) return;
    // Both were drawn before either falls, so a leader with a single archer left still takes one
    // from the other.
    first->Die(second);
    second->Die(first);
}

// Takes the crown from everyone and gives it to the largest ring, so it has to be called after
// each change of a ring. Gives 0 when no leader has an archer.
int GameMgr::CheckCrown() {
    Ref<RobotBehaviour> best;
    auto count = [](auto& robot) { return robot ? robot->mAllyList.count() : 0; };
    for (auto& [id, robot] : mRobotMap) {
        robot->SetCrownActive(false);
        // A strict comparison: among the computer's leaders with equal rings the first in the map
        // keeps the lead.
        if (count(robot) > count(best)) best = robot;
    }
    // The player wins a tie: with 7 archers against 7 the crown goes to the player. A fallen
    // player is no longer registered and gets nothing.
    if (Registered(mPlayerRobot) && count(mPlayerRobot) >= count(best)) best = mPlayerRobot;
    if (!best) return 0;
    best->SetCrownActive(true);
    return best->mTeamId;
}

// ---- the end -------------------------------------------------------------------------------------------------------------------------

void GameMgr::StartBattleMode() {
    if (CurGameState != EGameState::Ready) return;
    CurGameState = EGameState::Battle;
    UIPanel::Instance->StartBattle();
}

void GameMgr::GameTimeOut() {
    // Counts afresh rather than relying on the last crown shown. An equal score is a win, since
    // CheckCrown prefers the player.
    if (mPlayerRobot && CheckCrown() == mPlayerRobot->mTeamId) GameWin();
    else GameFail();
}

void GameMgr::OnGameBackEvent() {
    // The state changes first, so a verdict that comes in during the rest of this is ignored.
    CurGameState = EGameState::Over;
    // The entry also comes here when a match is left before its end, so a missing screen is
    // tolerated.
    if (UIPanel::Instance) UIPanel::Instance->StopAnim();
    for (auto& [id, archer] : mEmptyAllyDict) archer->GetComponent<AllyMoveBehaviour>()->GameOver();
}

void GameMgr::GameWin() {
    if (CurGameState != EGameState::Battle) return;
    // Noted before the effect starts, because Finish is left to the effect's callback.
    MandroveEnter::Instance()->WinIsSure();
    OnGameBackEvent();
    SoundMgr::Instance()->PlayGameSuccessEvent();
    UIPanel::Instance->PlayVictoryEffect([] { MandroveEnter::Instance()->Finish(); });
}

void GameMgr::GameFail() {
    if (CurGameState != EGameState::Battle) return;
    OnGameBackEvent();
    SoundMgr::Instance()->PlayGameFailEvent([] { MandroveEnter::Instance()->Fail(); });
    if (!mPlayerRobot) return;
    // Matters when the time ran out: after a defeat in battle the player's list is already empty
    // and nobody is left to play it.
    for (auto& archer : mPlayerRobot->mAllyList)
        if (archer->mAllyState == AllyState::Organize) archer->GetComponent<AnimationBehaviour>()->PlayFail();
}

void GameMgr::CleanGameObj() {
    // Has to come before CleanData, which empties the map that leads to these objects.
    for (auto& [id, robot] : mRobotMap)
        if (robot) DestroyNow(robot->object);
    CleanData();
    DestroyNow(std::exchange(mTmpRobotlObj, nullptr));
    DestroyNow(std::exchange(mBuffObj, nullptr));
}

// Only forgets, and destroys nothing: crates and free archers stand below the arena and go when
// the entry destroys that.
void GameMgr::CleanData() {
    mEnemyList.clear();
    mEmptyAllyDict.clear();
    mCrateDict.clear();
    mRobotMap.clear();
    mBornPosList.clear();
    mAllyBornPosList.clear();
}

}
