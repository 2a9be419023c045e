#pragma once
#include "engine/core/scene.h"

namespace Orvinta {
using namespace engine;

class AIBallScr;
class AIChaDao;
class AIControl;
class BallNumber;
class CameraControl;
class ChaDao;
class ComboScr;
class FirstManager;
class GeziInstaned;
class JingDuTiao;
class Manager;
class OrvintaLevelEnter;
class PlayerBallScr;
class PrefabsScr;
class TishiScr;

// Where the components of a level find each other. Each one enters itself when it is created; levels come and go, this stays.
class MyGameManager {
public:
    Ref<Manager> kongzhiqi;
    Ref<OrvintaLevelEnter> uicontolr;
    int leveNum = 1;  // of the last Open
    int qiuNum = 3;   // the player's balls
    Ref<ComboScr> _comboscr;
    Ref<PrefabsScr> _prefabs;
    Ref<ChaDao> chayidao;
    Ref<AIChaDao> aichayidao;
    Ref<AIControl> aikongzhi;
    Ref<PlayerBallScr> qiuqiu;
    Ref<AIBallScr> qiuqiuai;
    Ref<FirstManager> onemanager;
    Ref<JingDuTiao> jindu;
    Ref<BallNumber> zhapo;
    Ref<CameraControl> camer;
    Ref<GeziInstaned> changezi;
    Ref<SceneObject> changj;  // the scenery
    Ref<TishiScr> tishi;

    // Where the scenery of a theme stands: place, and turn about the vertical.
    List<Vector4> xuedi{{0, 0, 0, 0}, {743, 0, 113, 0}, {12, 0, 111, 72}};
    List<Vector4> zisechangj{{0, 0, 0, 0}, {0, 0, 0, 106}, {0, 0, 0, 223}};
    List<Vector4> youlechangj{{0, 0, 0, 0}, {0, 0, 0, 75}, {0, 0, 0, 145}};

    static std::shared_ptr<MyGameManager> Getinstance();
    int GetSceneid() const;  // the scenery's template for this level
    void Forget();           // the components of a closed level
};
inline auto Game() { return MyGameManager::Getinstance(); }

struct Levels {
    int levelID = 0;
    int AttackNum = 0;   // the player's lives
    int nandu = 0;       // 1: the AI takes care of its ball
    int ailianshe = 0;   // knives in the AI's long bursts
    int shuanbeilv = 0;  // per cent of strong bounces of the AI's ball
    int changjing = 0;   // 3 themes of 3 placements

    Levels() = default;
    Levels(int levelID, int AttackNum, int ainum, int shuanbeilva, int lianshe, int xuhao)
        : levelID(levelID), AttackNum(AttackNum), nandu(ainum), ailianshe(lianshe), shuanbeilv(shuanbeilva), changjing(xuhao) {}
};

class LevelData : public Component {
public:
    static List<Levels> dataList;    // found by position: level 1 is the first
    static const Levels& Getdata();  // of the open level
};

}
