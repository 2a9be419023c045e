/*
 * Runs a match from its set-up to its end. InitBattle builds the map, the blobs and the loose
 * drops and leaves the state at Ready, StartBattleMode moves it to Battle, and End to Over. During
 * play, contacts arrive through the Trigger methods: the blob with the larger total takes the
 * other's cell or head, which turns into a drop pulled towards the winner. Update refills loose
 * drops and looks for the end. Drops from groups and drops from blobs sit in separate
 * dictionaries, and the refill counts just the groups.
 */
#include "minigames/games/aim_duel_arena/zuvalle/WorldManager.h"
#include "engine/data/text.h"
#include "engine/math/usable.h"
#include "minigames/games/aim_duel_arena/zuvalle/CameraFollow.h"
#include "minigames/games/aim_duel_arena/zuvalle/Effects.h"
#include "minigames/games/aim_duel_arena/zuvalle/InGameUI.h"
#include "minigames/games/aim_duel_arena/zuvalle/ZuvalleEnter.h"
#include <random>

DESCRIBE(Zuvalle::WorldManager, engine::Component) {
    FIELDS(mCrownObj)
    STATE(CurGameState, mLevelID, mCameraMgr, mPlayer, mEnemyList, mMap, mCheckEmptyDropElpase, mCheckEmptyDropTime, mCheckEmptyDropRatio)
    STATE(mMaxEmptyDropNum, mMinEmptyDropCellNum, mMaxEmptyDropCellNum, mMinDisForEmptyAndPlayer, mEmptyDropDict, mRoleDropDict)
    STATE(mEmptyGroupDict, mEmptyGroupID)
    CONSTANTS(PLAYER_POINT_DICT)
    STATICS(Instance)
    VIEWS(CameraMgr)
    METHODS(InitBattle, ResetBattle, ClearAll, StartBattleMode, OnTimeOut, OnQuit, OnFail, OnSuccess, InitAllPlayers, CheckEmptyDropNum)
    METHODS(GetEnablePos, IsNearRole, IsNearDropCell, RemoveEmptyDrop, GetRandomName, GetRandomDrop, GetDropByID, GetClosestTargetRole)
    METHODS(GetRoleByID, TriggerRoleAndCell, TriggerCellAndCell, TriggerRoleAndRole, TriggerEaten)
}

namespace Zuvalle {

using EGameState = GameDefine::EGameState;

// By starting score: the angle in degrees and the distance from the head for each cell. The head
// itself is worth one point, so a score of 3 lists two cells, at 0 and at 60 degrees.
const std::map<int, List<Vector2>> WorldManager::PLAYER_POINT_DICT{
    {2, {{0, 1}}}, {3, {{0, 1}, {60, 1}}}, {4, {{0, 1}, {45, 1.5f}, {90, 1}}}, {5, {{0, 1}, {45, 1}, {90, 1}, {120, 1}}}};

static Vector3 Towards(float degrees, float distance) {
    return Vector3(std::cos(degrees * DegToRad), std::sin(degrees * DegToRad), 0) * distance;
}
static Vector3 RandomStep() { return KitExtension::ToVector3(Random::InsideUnitCircle()); }

// ---- the set-up ------------------------------------------------------------------------------------------------------------------

void WorldManager::Awake() {
    WithInstance::Awake();
    mCameraMgr = GetComponentInChildren<CameraFollow>();
    mCrownObj->SetActive(false);
}

// Expects an empty arena, so ClearAll has to run before a second match.
void WorldManager::InitBattle(int levelID) {
    mLevelID = levelID;
    // Stays Over until the set-up is complete. An unknown level or map returns early and so leaves
    // a state in which Update and StartBattleMode do nothing.
    CurGameState = EGameState::Over;
    ZuvalleEnter::Instance()->StillLoads();  // for good when there is no match
    auto level = StaticPool::Get<LevelStatic>()->GetByKey(levelID);
    if (!level) return ZuvalleEnter::Instance()->NoSuchLevel();

    // The global row holds the seconds between two checks and the percentage of groups below which
    // drops are refilled.
    const auto [interval, percent] = GlobalPair(Global::Refill);
    mCheckEmptyDropElpase = 0;
    mCheckEmptyDropTime = float(interval);
    mCheckEmptyDropRatio = float(percent) / 100;
    mMaxEmptyDropNum = level->m_colourlessCounts;
    std::tie(mMinEmptyDropCellNum, mMaxEmptyDropCellNum) = GlobalPair(Global::GroupSize);
    mMinDisForEmptyAndPlayer = GlobalNumber(Global::Spacing);

    auto map = PrefabPoolManager::Instance->Get(Fill(GameDefine::PREFAB_KEY_MAP, Lower(level->m_map)));
    if (!map) return LogError(Format("level {} has an unknown map: {}", levelID, level->m_map));
    mMap = map->GetComponent<MapBehaviour>();
    map->transform->SetParent(transform);
    map->transform->localPosition({});
    map->transform->localRotation(Quaternion::identity);
    // Has to come before CheckEmptyDropNum, which picks from the map's list of places.
    mMap->PrepareEnablePos(float(mMinDisForEmptyAndPlayer));

    InGameUI::Instance->InitUI(levelID);
    // The blobs come before the drops, because the search for free places keeps its distance from
    // them.
    InitAllPlayers();
    CheckEmptyDropNum();
    mCameraMgr->TweenReady(false);
    InGameUI::Instance->StartReady();
    mCameraMgr->TweenBattle(true);
    CurGameState = EGameState::Ready;
    ZuvalleEnter::Instance()->Plays();
}

// A random walk: each cell appears within one unit of the one before, starting at the head. Four
// cells raise a fresh blob's total from 1 to 5. Past the cell limit only the points still grow.
void WorldManager::GrowAbout(Ref<RoleBehaviour> role, int cells) {
    for (Vector3 place = role->transform->position(); cells > 0; --cells) role->AddCell(place += RandomStep(), 1);
}

void WorldManager::InitAllPlayers() {
    auto level = StaticPool::Get<LevelStatic>()->GetByKey(mLevelID);
    mPlayer = Put<PlayerBehaviour>(GameDefine::PREFAB_KEY_PLAYER, {});
    mPlayer->InitRole("Player", KitExtension::ToColor(GameDefine::PLAYER_COLOR), 0);
    const Vector3 start = mMap->GetRandomPlayerPos();
    // The head must stand in its place before cells are added, as GrowAbout starts from its
    // position.
    mPlayer->transform->SetPlace(start, Quaternion::identity);
    mCameraMgr->SetFollowTrans(mPlayer->transform);
    // Scores from 2 to 5 have a fixed pattern. Others get a random one, with one cell fewer than
    // the score because the head counts too.
    if (auto cells = PLAYER_POINT_DICT.find(level->m_initPoint); cells == PLAYER_POINT_DICT.end())
        GrowAbout(mPlayer, level->m_initPoint - 1);
    else
        for (auto& [angle, distance] : cells->second) mPlayer->AddCell(start + Towards(angle, distance), 1);

    const std::pair<GameDefine::EAIType, int> kinds[] = {{GameDefine::EAIType::Simple, level->m_simpleCounts},
                                                         {GameDefine::EAIType::Normal, level->m_normalCounts},
                                                         {GameDefine::EAIType::Hard, level->m_hardCounts}};
    for (auto& [type, count] : kinds)
        for (int i = 0; i < count; ++i) {
            mEnemyList.Add(Put<EnemyBehaviour>(GameDefine::PREFAB_KEY_ENEMY, {}));
            mEnemyList.Last()->InitAI(type);
        }
    // The list was filled skill by skill. Without the shuffle, neighbouring sectors would hold
    // blobs of the same skill.
    KitExtension::Shuffle(mEnemyList);
    PlaceEnemies();
}

// Each in a sector of its own around the arena's middle.
void WorldManager::PlaceEnemies() {
    constexpr int mostTries = 20;
    constexpr float freeRadius = 5;
    const auto [leastCells, endOfCells] = GlobalPair(Global::ExtraCells);
    // Four enemies get 90 degrees each, so the second one starts somewhere between 90 and 180. The
    // lower bound of 1 avoids a division by zero when there are none.
    const float apart = float(GlobalNumber(Global::StartDistance)), sector = 360 / float(std::max(mEnemyList.count(), 1));
    List<Ref<RoleBehaviour>> placed{mPlayer};
    List<std::string> colors;
    for (int i = 0; i < mEnemyList.count(); ++i) {
        Vector3 place;
        // When no try fits, the last place tried is kept, so the distance is a wish and not a
        // guarantee. The player is in the list from the start, and enemies keep away from it as
        // well.
        for (int tries = 1; tries <= mostTries; ++tries) {
            const float angle = (float(i) + Random::Value()) * sector;
            place = mMap->GetZoneCenterPos(0) + Towards(angle, Random::Range(0.f, mMap->GetZoneRadius(0)));
            auto far = [&](auto& role) { return (role->transform->position() - place).lengthSquared() >= apart * apart; };
            if (std::ranges::all_of(placed, far) && !Physics2D::OverlapCircle(place, freeRadius)) break;
        }
        // Colours are drawn without putting them back. With 14 in the list, the fifteenth enemy is
        // the first that can share one.
        if (colors.empty()) colors = GameDefine::ENEMY_COLOR_ARR;
        const Color color = KitExtension::ToColor(colors.Take(Random::Range(0, colors.count())));
        auto enemy = mEnemyList[i];
        const float turn = Random::Value() * 360;
        // InitRole sets the total to one, so it has to run before GrowAbout adds to it. The upper
        // end of the range is excluded, which gives names of 4 to 6 letters.
        enemy->InitRole(GetRandomName(Random::Range(4, 7)), color, turn);
        enemy->transform->position(place);
        GrowAbout(enemy, Random::Range(leastCells, endOfCells));
        placed.Add(enemy);
    }
}

// From a source of its own: names don't change how a match goes.
std::string WorldManager::GetRandomName(int length) {
    static constexpr std::string_view _Chars = "abcdefghijklmnopqrstuvwxyz";
    std::random_device bytes;
    std::string name;
    for (int i = 0; i < Bounded(length); ++i) name += _Chars[(bytes() & 0xff) % _Chars.size()];
    if (!name.empty()) name[0] = char(name[0] - 'a' + 'A');
    return name;
}

void WorldManager::ResetBattle() {
    ClearAll();
    InitBattle(mLevelID);
}

void WorldManager::ClearAll() {
    auto pool = PrefabPoolManager::Instance;
    // The roles go first: ClearRole still talks to the drops that a blob was pulling in, and those
    // go back to the pool further down.
    for (auto& role : Roles()) {
        role->ClearRole();
        pool->Recycle(role->object);
    }
    mPlayer = nullptr;
    mEnemyList.clear();
    for (auto drops : {&mEmptyDropDict, &mRoleDropDict})
        for (auto& [id, drop] : std::exchange(*drops, {})) pool->Recycle(drop->object);
    mEmptyGroupDict.clear();
    mEmptyGroupID = 0;
    // Absent when the last set-up stopped at an unknown level or map.
    if (mMap) DestroyNow(mMap->object);
    mMap = nullptr;
    mCameraMgr->StopTWeen();
    InGameUI::Instance->StopAni();
}

// ---- a match -----------------------------------------------------------------------------------------------------------------------

void WorldManager::StartBattleMode() {
    // A second call, or one after the end, changes nothing.
    if (CurGameState != EGameState::Ready) return;
    CurGameState = EGameState::Battle;
    for (auto& role : Roles()) role->StartBattle();
    InGameUI::Instance->StartBattle();
}

void WorldManager::Update() {
    if (CurGameState != EGameState::Battle) return;
    mCheckEmptyDropElpase += Time::frameTime();
    if (mCheckEmptyDropElpase >= mCheckEmptyDropTime) {
        mCheckEmptyDropElpase = 0;
        CheckEmptyDropNum();
    }
    // The player's loss is tested first, so being eaten counts as a defeat even when no enemies
    // are left. Both outcomes set the state to Over, which keeps this from running again.
    if (!mPlayer) OnFail();
    else if (mEnemyList.empty()) OnSuccess();
}

void WorldManager::LateUpdate() {
    Ref<RoleBehaviour> leader = mPlayer;
    // Only a strictly larger total takes the crown, so the player keeps it in a tie, and so does
    // the enemy that stands earlier in the list.
    for (auto& enemy : mEnemyList)
        if (!leader || enemy->TotalScore() > leader->TotalScore()) leader = enemy;
    mCrownObj->SetActive(bool(leader));
    if (leader) mCrownObj->transform->position(leader->transform->position());
}

void WorldManager::OnTimeOut() {
    // A tie for first place is a win: 40 against a best enemy of 40 succeeds. The comparison reads
    // the player, so the test for its absence has to stay in front.
    auto larger = [this](auto& enemy) { return enemy->TotalScore() > mPlayer->TotalScore(); };
    if (!mPlayer || std::ranges::any_of(mEnemyList, larger)) OnFail();
    else OnSuccess();
}

void WorldManager::End() {
    CurGameState = EGameState::Over;
    for (auto& role : Roles()) role->StopBattle();
}

void WorldManager::OnFail() {
    End();
    SoundManager::Instance->PlayFail();
    ZuvalleEnter::Instance()->Fail();
}

// The result goes out in two steps: that the win is certain at once, and the success itself when
// the effect has finished.
void WorldManager::OnSuccess() {
    End();
    ZuvalleEnter::Instance()->WinIsSure();
    SoundManager::Instance->PlayVictory();
    InGameUI::Instance->PlayVictoryEffect([this] {
        if (IsOver()) ZuvalleEnter::Instance()->Success();  // the host may have ended this match and begun the next
    });
}

void WorldManager::OnQuit() {
    End();
    mCameraMgr->StopTWeen();
    InGameUI::Instance->StopAni();
    SoundManager::Instance->PlayFail();
    ZuvalleEnter::Instance()->Fail();  // as a script may have ended the match
}

// ---- loose drops -------------------------------------------------------------------------------------------------------------------

void WorldManager::CheckEmptyDropNum() {
    constexpr float freeSquare = 2;
    // With a maximum of 20 and a ratio of 0.5, nothing happens while there are 11 groups or more.
    // At 10 the refill starts, and it goes on until the groups exceed the maximum or the places
    // run out.
    if (mCheckEmptyDropRatio * float(mMaxEmptyDropNum) < float(mEmptyGroupDict.size())) return;
    auto& places = mMap->EnablePosList();
    for (int i = 0; int(mEmptyGroupDict.size()) <= mMaxEmptyDropNum; ++i) {
        // The search resumes behind the place used last, so one pass over the list is enough. An
        // index equal to the count means that nothing is free.
        i = GetEnablePos(i, freeSquare);
        if (i >= places.count()) return;
        AddGroup(places[i]);
    }
}

void WorldManager::AddGroup(Vector3 position) {
    auto& group = mEmptyGroupDict[mEmptyGroupID];
    // The range excludes its upper end, hence the added one: limits of 3 and 5 give 3 to 5 drops.
    for (int count = Random::Range(mMinEmptyDropCellNum, mMaxEmptyDropCellNum + 1); count > 0; --count) {
        auto drop = Put<Drop>(GameDefine::PREFAB_KEY_DROP, position);
        // Drops are shared with Leave, which gives them other sizes and scores, so both are set
        // anew.
        drop->transform->localScale(Vector3::one);
        drop->mScore = 1;
        drop->SetEmptyDrop(Color::white);
        drop->mGroupID = mEmptyGroupID;
        mEmptyDropDict[drop->object.id()] = drop;
        group.Add(drop);
        position += RandomStep();
    }
    ++mEmptyGroupID;
}

int WorldManager::GetEnablePos(int posIndex, float length) const {
    auto& places = mMap->EnablePosList();
    for (posIndex = std::max(posIndex, 0); posIndex < places.count(); ++posIndex) {
        const Vector3 place = places[posIndex];
        // The box finds colliders. The other two tests measure positions, which also covers drops
        // placed earlier in the same refill.
        if (!Physics2D::OverlapBox(place, {length, length}, 0) && !IsNearRole(place) && !IsNearDropCell(place)) break;
    }
    return std::min(posIndex, places.count());
}

// Compares squares to spare the root. A distance of 3 is tested against 9, and something exactly
// that far away doesn't count as near.
static bool Near(const Ref<Component>& one, Vector3 position, int distance) {
    return (one->transform->position() - position).lengthSquared() < float(distance * distance);
}

// Measures to the heads and not to their cells.
bool WorldManager::IsNearRole(Vector3 position) const {
    auto near = [&](auto& role) { return Near(role, position, mMinDisForEmptyAndPlayer); };
    return (mPlayer && near(mPlayer)) || std::ranges::any_of(mEnemyList, near);
}

bool WorldManager::IsNearDropCell(Vector3 position) const {
    auto near = [&](auto& entry) { return Near(entry.second, position, mMinDisForEmptyAndPlayer); };
    return std::ranges::any_of(mEmptyDropDict, near) || std::ranges::any_of(mRoleDropDict, near);
}

// Just forgets the drop and leaves the object to the caller. A group goes with its last drop, so
// one that is half eaten still counts in the refill. Erasing an id that a dictionary doesn't hold
// does nothing, so both can be asked.
void WorldManager::RemoveEmptyDrop(Ref<Drop> drop) {
    if (auto group = mEmptyGroupDict.find(drop->mGroupID); group != mEmptyGroupDict.end()) {
        group->second.Remove(drop);
        if (group->second.empty()) mEmptyGroupDict.erase(group);
    }
    mEmptyDropDict.erase(drop->object.id());
    mRoleDropDict.erase(drop->object.id());
}

// ---- who and what there is ---------------------------------------------------------------------------------------------------------

List<Ref<RoleBehaviour>> WorldManager::Roles() const {
    // A new list with the player in front, if there is one. Callers can loop over it while the
    // members change.
    List<Ref<RoleBehaviour>> roles;
    if (mPlayer) roles.Add(mPlayer);
    for (auto& enemy : mEnemyList) roles.Add(enemy);
    return roles;
}

// Picks among the drops of groups and leaves out the remains of blobs.
Ref<Drop> WorldManager::GetRandomDrop() const {
    if (mEmptyDropDict.empty()) return {};
    return std::next(mEmptyDropDict.begin(), Random::Range(0, int(mEmptyDropDict.size())))->second;
}

Ref<Drop> WorldManager::GetDropByID(int id) const {
    auto found = mEmptyDropDict.find(id);
    return found == mEmptyDropDict.end() ? nullptr : found->second;
}

// Measures from head to head and gives nothing when the blob is alone.
Ref<RoleBehaviour> WorldManager::GetClosestTargetRole(Ref<RoleBehaviour> role) const {
    auto others = Roles();
    others.Remove(role);
    const Vector3 here = role->transform->position();
    auto nearest =
        std::ranges::min_element(others, {}, [here](auto& other) { return (other->transform->position() - here).lengthSquared(); });
    return nearest == others.end() ? nullptr : *nearest;
}

Ref<RoleBehaviour> WorldManager::GetRoleByID(int id) const {
    for (auto& role : Roles())
        if (role->object.id() == id) return role;
    return {};
}

// ---- who eats whom -----------------------------------------------------------------------------------------------------------------

// What is left of a head or a cell.
struct WorldManager::Remains {
    // Copies and not references, since the part itself may be back in the pool when its drop is
    // made.
    Vector3 place, size;
    Quaternion turn;
    int score;

    Remains(const Ref<Transform>& part, int score)
        : place(part->position()), size(part->localScale()), turn(part->rotation()), score(score) {}
};

// The player wins a tie. Between two enemies with equal totals the answer is no in either order,
// so in the Trigger methods the one asked about first loses.
bool WorldManager::Beats(const Ref<RoleBehaviour>& one, const Ref<RoleBehaviour>& other) const {
    return one->TotalScore() > other->TotalScore() || (one->TotalScore() == other->TotalScore() && one == mPlayer);
}

// The drop takes over place, turn, size and points of the part. It joins no group and so doesn't
// hold back the refill.
Ref<Drop> WorldManager::Leave(const Remains& remains, Color color) {
    auto drop = Put<Drop>(GameDefine::PREFAB_KEY_DROP, remains.place);
    drop->transform->rotation(remains.turn);
    drop->transform->localScale(remains.size);
    drop->mScore = remains.score;
    drop->SetEmptyDrop(color);
    mRoleDropDict[drop->object.id()] = drop;
    return drop;
}

void WorldManager::TakeCell(Ref<Cell> cell, Ref<RoleBehaviour> winner, Ref<Transform> part) {
    // The owner, place and score are read before DropCell, which clears the role and recycles the
    // cell. The loser's total falls at once, while the winner's waits for the drop.
    auto owner = cell->Owner();
    const Remains remains(cell->transform, cell->Score());
    owner->DropCell(cell);
    Leave(remains, owner->RoleColor())->StartAttract(winner, part);
}

void WorldManager::TakeHead(Ref<RoleBehaviour> loser, Ref<RoleBehaviour> winner, Ref<Transform> part) {
    // The head's drop has to be made first, because TriggerEaten sends the loser back to the pool.
    Leave({loser->transform, loser->HeadScore()}, loser->RoleColor())->StartAttract(winner, part);
    TriggerEaten(winner, loser);
}

// Touching a weaker blob's cell wins just that cell, but a head that touches a stronger blob's
// cell is lost whole. The drop is then pulled to the cell that made the contact.
void WorldManager::TriggerRoleAndCell(Ref<RoleBehaviour> role, Ref<Cell> cell) {
    if (Beats(role, cell->Owner())) TakeCell(cell, role, role->transform);
    else TakeHead(role, cell->Owner(), cell->transform);
}

void WorldManager::TriggerCellAndCell(Ref<Cell> cellA, Ref<Cell> cellB) {
    if (!Beats(cellA->Owner(), cellB->Owner())) std::swap(cellA, cellB);
    TakeCell(cellB, cellA->Owner(), cellA->transform);
}

void WorldManager::TriggerRoleAndRole(Ref<RoleBehaviour> roleA, Ref<RoleBehaviour> roleB) {
    if (!Beats(roleA, roleB)) std::swap(roleA, roleB);
    TakeHead(roleB, roleA, roleA->transform);
}

void WorldManager::TriggerEaten(Ref<RoleBehaviour> atk, Ref<RoleBehaviour> def) {
    // BeEaten empties the cell list, so the remains are noted beforehand. Unlike the head's, these
    // drops are pulled to nobody and lie there for whoever comes.
    List<Remains> cells;
    for (auto& cell : def->CellList()) cells.push_back({cell->transform, cell->Score()});
    atk->AddEaten();
    def->BeEaten();
    for (auto& cell : cells) Leave(cell, def->RoleColor());
    // Once the player is cleared or the enemy removed, Update can see at its next run that the
    // match is decided.
    if (def == mPlayer) {
        mPlayer = nullptr;
        mCameraMgr->ClearFollowTrans();
    } else std::erase_if(mEnemyList, [&](auto& enemy) { return enemy == def; });
    if (atk == mPlayer) InGameUI::Instance->PlayEatTip(def->PlayerName(), def->RoleColor());
}

}
