#pragma once
#include "framework/battle/episodes/Episode.h"
#include "framework/battle/player/BattleEvent.h"
#include "framework/battle/player/BattleLayout.h"
#include "framework/battle/player/Role.h"
#include "framework/battle/player/StageLoaders.h"

namespace engine {
class Canvas;
}

namespace Dravo::Battle {

class BattleComponentHub;
class CameraRigController;
class EpisodeDim;
class EpisodeMultiSegmentFloatText;
class EpisodeRevive;
class LightController;

// Where an entry of the report falls in the play.
struct BattleReportTimeData {
    int reportIndex = 0;
    double startTime = 0, endTime = 0;
};

// Plays a battle whose outcome the scripts know already. They describe it call by call; the player makes a list of episodes of
// that, loads what they need, plays them and reports through BattleEvent. Any handler may stop, skip, replay or clear the battle.
class BattlePlayer : public Component {
public:
    using Text = const std::string&;
    using Roles = std::map<uint32_t, Ref<Role>>;
    using InternalHandler = Callback<void(Text param, Ref<Episode> ep, Ref<Object> bindObject)>;
    static constexpr uint32_t FirstWeaponId = 100;
    static constexpr int LoadingSlots = 600;

    static List<Ref<BattlePlayer>> activeList;
    static Ref<BattlePlayer> Instance;    // the newest
    Ref<TimelineDirector> eventDirector;  // plays preludes, postludes and masks
    std::shared_ptr<BattleEvent> battleEvent = std::make_shared<BattleEvent>();
    std::map<std::string, InternalHandler> internalHandlers;  // by the name of a timeline's event
    Ref<CameraRigController> cameraRigController;
    Ref<LightController> lightController;
    Episodes postlude;
    Roles roles, weapons;  // summoned units are among the weapons
    Episodes resetEpisodes, prelude, episodes;
    LoadingTasks loadingTask;
    Ref<Factory> factory = New<Factory>();
    Ref<BattleLayoutLoader> layoutLoader = New<BattleLayoutLoader>();
    Ref<BattleBackgroundLoader> backgroundLoader = New<BattleBackgroundLoader>();
    Ref<BattleComponentHub> hub;  // while a stage is loaded
    RoutineHandle PlayRoutine;    // the last one; stays when it has ended
    SharedRef<BattleRandom> random;
    Ref<BattleLayoutDirectory> layoutDirectory;
    Ref<BattleBackgroundDirectory> backgroundDirectory;
    Ref<Canvas> UICanvas;
    Ref<SpriteRenderer> mask;
    int fontSize = 26;         // of introduction bubbles
    ActorIds lightTargetsSet;  // roles that the dim planes leave lit
    bool bInterruptSkillBySelf = false;
    double predictTimeOfBattle = 0, realTimeOfBattle = 0, startTime = 0;
    int battleStageType = 0;
    bool isMaxSpeed = false, needSaveTimeDataDic = false, isSimpleShadow = false;
    int effect_level = 1;
    bool isMaskTimelineEnable = true;
    int PackageVersion = 1;
    int blackMaskFlag = 128;  // the stencil bit of what a black mask leaves visible
    int CurrentRound = 0;
    Ref<Episode> currentAction;  // what appends attach to
    Ref<Episode> playingAction;
    bool canPlayNext = false;  // its timeline has sent "OnNext"
    bool useMeshSimplify = false;
    LoadingTasks concurrent = LoadingTasks(LoadingSlots);
    std::map<int, List<BattleReportTimeData>> reportTimeDataDic;  // by stage type
    std::map<int, double> battlePredictTimes;
    std::string realTimeDataOutPut;
    bool infinityBattleFlag = false;  // the main list goes round for ever
    Color maskColor = Color::black;

    void Awake() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

    // ---- building a report: PlayerReport.cpp ----
    void BattleBegin(Text mapres);
    void BattleBegin(int stageType);
    void BattleBegin(int id, int stageType);
    void SetLayout(Text path, int id);
    void SetLayoutOccupiedPosition(int pos);
    void SetBackground(Text path, float Yoffset);
    void SetBackgroundScenePath(Text path);
    void InitializeRandom(int seed);
    int RandomRange(int min, int max);
    void EnableSimpleShadow(bool enable);
    void SetSkillEffectLevel(int value);
    void SetUseMeshSimplify(bool v);
    bool GetUseMeshSimplify();
    void SetBubbleFontSize(int size);
    void SetInfinityBattle(bool flag);
    bool EnableInterruptSkillBySelf() const;
    void EnableInterruptSkillBySelf(bool value);
    void SetMaskEnable(bool enable);
    void SetMaskAlpha(float value);
    void BattleEnd();  // these four do nothing
    void InitializeDimPlane();
    void Reset(uint32_t casterID, Text resrouce);
    void InsertOutsideSkill(uint32_t casterID, Text name, const List<Color>& keyColor, Text imageName);
    void InsertSkillDetail(uint32_t casterID, Text name, const List<Color>& keyColor, Text imageName);

    void RegisterActor(uint32_t id, int pos, Text res, float deformation);
    void SetActorHudData(uint32_t id, double hp, int mp, double maxhp, int maxmp, int level, Text faction, bool isLargeHp, int hpLayer,
                         bool isBoss);
    void SetActorBossHpData(uint32_t id, double hpStart, double hpEnd);
    void SetActorBubbleData(uint32_t id, Text heroName, int starLv, Text info1, Text info2, int campID, Text words);
    void RegisterWeapon(uint32_t id);
    void RegisterSummoned(uint32_t id, uint32_t master, Text res);
    Ref<Role> GetRole(uint32_t id, bool warn = false);
    Ref<Role> GetWeapon(uint32_t id, bool warn = false);
    Ref<Role> GetSummonByPos(int Pos);
    List<Ref<Role>> AllRoles() const;  // then the weapons

    void SetupPrelude(Text path);
    void SetupPreludeCutscene(Text resrouce);
    void SetupContainer(const Callback<void()>& action);
    void SetupPostlude(Text path);
    void SetupPostludeCutscene(Text resrouce);
    void RoundStart(int round, int reportIndex, float minDuring);
    void RoundEnd(int reportIndex);
    void SetupSuspend(uint32_t casterID, Text resource);
    void SetupSuspendNew(uint32_t casterID, Text resource, const Callback<bool()>& function);
    void SetupCutscene(Text resrouce);
    void BeginSkill(uint32_t casterID, const ActorIds& targets, Text resource, int reportIndex, int cameraRate);
    void BeginSkill(uint32_t casterID, Text resource, int reportIndex, int cameraRate);
    void BeginSkillNew(uint32_t casterID, const ActorIds& targets, Text resource, int reportIndex, int cameraRate, int skillId);
    void BeginSkillNew(uint32_t casterID, Text resource, int reportIndex, int cameraRate, int skillId);
    void InsertHightLight(uint32_t casterID, bool enable);
    void AppendBlackMask(Text res, const ActorIds& targets);
    void SetHudAlpha(float value, const ActorIds& targets, bool isInverse);
    void WeaponPowerChange(uint32_t casterID, uint32_t masterId, int value, int segment);
    void WeaponPowerChangeBySegment(uint32_t casterID, uint32_t masterId, int value, int segment);
    void AppendEpisode(Ref<Episode> episode);

    // Without a current episode these are an Error,
    Ref<EpisodeAction> AppendAction(uint32_t target, Text res, int segment);
    void AppendCountDamage(uint32_t target, uint32_t from, double dmg, int segment);
    void AppendCountDamageNew(uint32_t target, uint32_t from, double dmg, int segment, int skillId);
    void AppendHud(uint32_t target, double deltaHp, int deltaMp, int deltaSP, int segment, uint32_t from, double dmg);
    void AppendNegativeHud(uint32_t target, double negativeHp, int segment);
    void AppendTalkingBubble(uint32_t target, Text text, int segment, int soundID);
    void AppendFloatText(uint32_t target, Text style, Text text, float delay, float offsetX, float offsetY, int segment, Text colors);
    Ref<EpisodeMultiSegmentFloatText> AppendMultiSegmentFloatText();
    // and these do nothing.
    void AppendWinningStreak(uint32_t casterID, uint32_t targetId, Text assetPath, float delay, float offsetX, float offsetY, int segment);
    Ref<EpisodeDim> AppendDimEffect(uint32_t casterID, const ActorIds& targetIdList, int operation, int segment);
    Ref<EpisodeRevive> AppendReviveEpisode(uint32_t casterID, const ActorIds& targetIdList, int segment);
    void AppendBuffFx(uint32_t casterID, int sourceID, Text res, int segment);
    void AppendAddBuff(uint32_t casterID, int buffID, Text icon, int segment);
    void AppendRemoveBuff(uint32_t casterID, int buffID, int segment);
    void AppendAddBuffArray(uint32_t casterID, int buffID, Text icon, int segment);
    void AppendRemoveBuffArray(uint32_t casterID, int buffID, Text icon, int segment);
    void AppendModifyMaxHp(uint32_t casterID, double maxhp, int segment);
    void AppendModifyHp(uint32_t casterID, double hp, int segment);
    void AppendAddSustainedBuffFx(uint32_t casterID, int sourceID, int buffId, int buffLevel, Text res, int segment);
    void AppendRemoveSustainedBuffFx(uint32_t casterId, int buffId, int buffLevel, Text res, int segment);
    void AppendRolePropChange(uint32_t casterID, int segment, double propId, double prop1, double prop2, double prop3);
    void AppendSegmentTarget(const ActorIds& targets, const ActorIds& allHitTargets);
    void AppendSegmentTarget(const ActorIds& targets);

    void AppendMultiSegmentFloatTextInfo(uint32_t target, Text style, Text text, float delay, float offsetX, float offsetY,
                                         Ref<EpisodeMultiSegmentFloatText> multiFloatText, int segment, Text multiStyle);
    void EndSkill();
    void SetCurrentAction(Ref<Episode> action);
    Ref<Episode> CurrentAction() const;
    void CurrentAction(Ref<Episode> value);

    // ---- loading it: PlayerLoading.cpp ----
    void Load();
    Routine LoadWork();
    void Unload();

    // ---- playing and clearing it: BattlePlayer.cpp ----
    void Play();  // an Error without a stage
    Routine PlayWork();
    void Replay();
    void Stop();
    void SkipToPostlude();
    Routine PlayPostlude();
    void Close();
    Ref<Episode> GetPlayingEpisode();
    void FireRoundStart(int round);
    void SetSpeedUp(bool _flag);
    void ClearBattle();
    void ClearBattleRightPals();  // the upper side and all episodes, for the next wave
    void UnloadEpisodes(const Episodes& episodes);
    void ClearEpisodes(Episodes& episodes);
    bool InMainList(const Episode* episode) const;
    // Ends the director's present play, binds and starts this one. False: a handler has interrupted the battle meanwhile.
    bool PlayOn(Ref<TimelineDirector> director, Ref<TimelineAsset> timeline, const Role::Binder& bind);

    // ---- what timelines send, and what scripts hear: PlayerEvents.cpp ----
    void OnEventEpisode(Text eventName, Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void InitializeInternalHandler();
    void OnHitHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnDieHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnNextHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnRevive(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnSummoned(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnChangeBody(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnHideBody(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnLuaCallbackHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnShowSkillInfo(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnStartDie(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void OnSummonBorn(Text param, Ref<Episode> ep, Ref<Object> bindObject);
    void FireWeaponPowerChanged(int value, uint32_t sid);
    void RolePropChanged(uint32_t caster, double propId, double prop1, double prop2, double prop3);
    void RoleLoaded(Ref<Role> role);

// The pairs of methods by which scripts add a handler to an event and remove it.
#define BATTLE_REGISTRATIONS(X)                                                                                           \
    X(RegisterLoadingBeginHandler, UnRegisterLoadingBeginHandler, OnLoadingBegin)                                         \
    X(RegisterLoadingCompleteHandler, UnRegisterLoadingCompleteHandler, OnLoadingCompleted)                               \
    X(RegisterLoadingProgressChangedHandler, UnRegisterLoadingProgressChangedHandler, OnLoadingProgressChanged)           \
    X(RegisterBattleEventHandler, UnRegisterBattleEventHandler, OnBattleEvent)                                            \
    X(RegisterRoundEventHandler, UnRegisterRoundEventHandler, OnRoundBegin)                                               \
    X(RegisterWeaponPowerEventHandler, UnRegisterWeaponPowerEventHandler, OnWeaponPowerChange)                            \
    X(RegisterClickNodeHandlerr, UnRegisterClickNodeHandler, OnClickNodeHandler)                                          \
    X(RegisterOnHitHandler, UnRegisterOnHitHandler, OnBattleBossHpChange)                                                 \
    X(RegisterOnHpChangedHandler, UnRegisterOnHpChangedHandler, OnBattleHpChange)                                         \
    X(RegisterOnRoleDeadHandler, UnRegisterOnRoleDeadHandler, OnRoleDeadInfo)                                             \
    X(RegisterOnLuaCallbackHandler, UnRegisterOnLuaCallbackHandler, OnBattleLuaCallBack)                                  \
    X(RegisterRolePropChangedHandler, UnRegisterRolePropChangedHandler, OnBattleRolePropChanged)                          \
    X(RegisterRoleLoadedHandler, UnRegisterRoleLoadedHandler, OnBattleRoleLoaded)                                         \
    X(RegisterOnBattleBuffChangeCallbackHandler, UnRegisterOnBattleBuffChangeCallbackHandler, OnBattleBuffChangeCallback) \
    X(RegisterOnBattleActionHandler, UnRegisterOnBattleActionHandler, OnBattleAction)                                     \
    X(RegisterBattleOnHitHandler, UnRegisterBattleOnHitHandler, OnBattleHit)
#define BATTLE_DECLARE_PAIR(add, remove, event)                     \
    void add(const decltype(BattleEvent::event)::Handler& handler); \
    void remove(const decltype(BattleEvent::event)::Handler& handler);
    BATTLE_REGISTRATIONS(BATTLE_DECLARE_PAIR)
#undef BATTLE_DECLARE_PAIR
    void RegisterRequireBubbleTextHandler(const decltype(BattleEvent::OnRequireBubbleText)& handler);
    void UnRegisterRequireBubbleTextHandler(const decltype(BattleEvent::OnRequireBubbleText)& handler);

    // ---- when each entry of the report plays: PlayerTimes.cpp ----
    void SetNeedSaveTimeDataDic(bool value);
    void ExecuteBattleDuration();
    double GetBattlePredictTime(int battleStageType);
    double GetTimeByTargetReportIndex(int stageType, int reportIndex);
    int GetReportIndexByTime(int stageType, double targetTime);
    void WriteRealTimeData(Text res, double duration, double startTime, double endTime, Text typeName, int reportIndex);
    void ClearMultipleBattleDatas();
    double GetBttaleTime();

    // Made before calling out; true once the play has been stopped, skipped, begun again or cleared since. What the caller was
    // walking may then be back in the pools, or part of another report.
    class Interruption {
    public:
        explicit Interruption(Ref<BattlePlayer> p) : player(std::move(p)), before(player ? player->interruptions : 0) {}
        explicit operator bool() const { return player.object() && player.get()->interruptions != before; }

    private:
        Ref<BattlePlayer> player;
        int before;
    };

private:
    template<class T> Ref<T> Take();
    template<class T> Ref<T> Enlist(Episodes& list);
    template<class T> Ref<T> Open(Episodes& list);
    template<class T> void AppendBuffIcon(bool add, uint32_t casterID, int buffID, Text icon, int segment);
    void AppendLastingFx(bool add, uint32_t casterID, int sourceID, int buffId, int buffLevel, Text res, int segment);
    Ref<Episode> Current() const;
    Ref<Role> NewRole(Roles& among, uint32_t id);
    Ref<EpisodeAction> OpenSkill(uint32_t casterID, Text resource, int reportIndex, int cameraRate, int skillId);

    void CollectTasks();
    void StartTask(Ref<LoadingTask> task);
    bool Finished(Ref<LoadingTask> task, bool overdue);
    Routine LoadInSlots(int run);
    void FinishStage();

    bool PlayStarted() const { return PlayRoutine || starting; }
    void Begin(Routine play);
    Routine PlayToItsEnd(Ref<Episode> episode, bool asPlayingAction);
    Routine PlayMainList();
    Routine PlayEnding(bool asPlayingAction);
    void EndRoutines();
    void LookAtAll();
    void HideFallen();
    bool BreakOff();  // false: a handler has taken over
    void Silence();

    int interruptions = 0;
    int loadRun = 0;                // a loading routine ends when this has moved on
    List<std::string> missedPaths;  // that this loading has reported
    int mainIndex = 0;              // of the episode that the loop is at
    bool starting = false;          // a play runs whose handle isn't known yet
    bool deaf = false;              // what timelines send is dropped
};

}
