#pragma once
#include "engine/data/text.h"
#include "engine/device/haptics.h"
#include "minigames/host/GameEntry.h"
#include "minigames/host/language/TinyLang.h"

// MiDrevanto: the hero runs by himself, gains levels by beating what is weaker, and meets a boss behind the finish line.
namespace MiDrevanto {
using namespace engine;

class AudioManager;
class CameraBox;
class GroundManager;
class Hero;
class Main;
class ViewMgr;

// A piece of land, four corners seen from above. Who stands on it may be kept between two borders.
struct Polygon {
    List<float> pointList;  // x and z of each corner
    bool hasBorder = false;
    float mLeftBorder = 0, mRightBorder = 0;
    int mType = 0;  // of the track's segment

    Polygon() = default;
    Polygon(List<float> points, int type, float leftBorder, float rightBorder);
    int length() const { return pointList.count(); }
    std::string print() const;
};

// What is below a point.
struct landResult {
    bool hasBorder = false, overLand = false;
    float leftBorder = 0, rightBorder = 0;
    int type = -1;

    std::string ToString() const;
};

// Clones of one template, used again and again.
struct ObjectPool {
    Ref<Transform> item;
    List<Ref<Transform>> pool, list;  // those that are free, oldest first; all that were made

    ObjectPool() = default;
    explicit ObjectPool(Ref<Transform> original);
    Ref<Transform> Get();  // still inactive if it was used before
    void Put(Ref<Transform> node, Ref<Transform> root);
    void PutAll(Ref<Transform> root);
    Ref<Transform> Gen();
    int length() const { return pool.count(); }
};

// What all classes of a level share.
class App {
public:
    // The level's objects; "enemies" to "hitEffects" carry the managers of these names.
    static inline Ref<Transform> mainCamera, enemies, obstacles, props, terrains, hitEffects, ending;
    static inline Ref<Transform> bosses, boss;  // the loaded template, and its child that fights
    static inline Ref<ViewMgr> ui;
    static inline Ref<Hero> hero;
    static inline Ref<GroundManager> ground;
    static inline Ref<AudioManager> audioManager;
    static inline Ref<CameraBox> mainCameraScript;
    static inline Ref<SceneObject> light, main, canvas;
    static inline Callback<void()> Finish, Fail;  // the entry's

    static inline int currentLevel = 0, maxLevel = 0;  // from 0
    static inline List<int> passLv;                    // those won
    static inline int heroLv = 0, bossLife = 0;
    static inline float battleCountdown = 4;  // seconds of the tapping fight
    static inline bool QTE = false;           // this level's boss is fought by tapping
    static inline bool winMark = false;       // the finish line is behind him
    static inline bool controllable = false;  // the finger steers
    static inline bool playerInited = false;  // the run is on, or about to begin
    static inline bool initedGame = false, initedLevel = false;
    static inline int _initProgress = 0;
    static inline Vector3 mainCameraDefaultPos;
    static inline List<Polygon> polygons;

    static inline int curSceneIdx = 0;  // desert, water, ice, volcano
    static inline Color desertScene{229 / 255.f, 175 / 255.f, 94 / 255.f}, waterScene{139 / 255.f, 234 / 255.f, 236 / 255.f},
        iceScene{0.693f, 0.977f, 1}, volcanoScene{195 / 255.f, 98 / 255.f, 78 / 255.f};
    static inline Color desertLight{1, 1, 1}, waterLight{0.495f, 0.657f, 1}, iceLight{0.693f, 0.977f, 1}, volcanoLight{1, 0.871f, 0.863f};

    // Seven parts of the level count themselves here, in whatever order they are made; the last one builds the level.
    static int startProgress() { return _initProgress; }
    static void startProgress(int v);
    static void CountIn() { startProgress(_initProgress + 1); }

    static void Init(Ref<Main> from);
    static void InitScene(int origin = 0, bool forceLevel = false, int mCurrentLevel = 0);  // always builds currentLevel
    static void StartGame();
    static void GameOver() {}
    static void TellResult();
    static landResult OverLand(float pointX, float pointY);  // y is the world's z
    static bool ContainsPoint(const Polygon& polygon, float pointX, float pointY);

    static void Forget();  // the level is closed: its objects, and how far it had come

private:
    static void BuildScene();
};

// The manager on one of the level's objects.
template<class T> Ref<T> On(const Ref<Transform>& node) { return node->GetComponent<T>(); }

inline void Vibrate() { Haptics::PlayPreset(HapticPreset::MediumImpact); }

// The game's own text of this number, with a value in it.
std::string Lang(int id, const std::string& value);
inline std::string Lang(int id, int value) { return Lang(id, Format("{}", value)); }

// A missing asset, or one of another kind, is logged, and `then` never runs.
template<class T> void LoadBy(const tq::Loader& loader, const std::string& path, std::function<void(Ref<T>)> then) {
    loader(path, [path, then = std::move(then)](Ref<Object> asset) {
        if (auto a = As<T>(asset)) then(a);
        else LogError("no such asset: " + path);
    });
}

Routine After(float seconds, Callback<void()> then);

}
