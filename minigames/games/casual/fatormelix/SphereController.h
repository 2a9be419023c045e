#pragma once
#include "engine/draw/lines.h"
#include "engine/draw/sprite.h"
#include "minigames/games/casual/fatormelix/Sphere.h"
#include "minigames/kits/small/Instances.h"

namespace tqFaTormelixEnter {

class Attacks;
struct Attack;

// The corners of one track, in the level's paths template; it draws the track too.
class TrackNodes : public Component {
public:
    List<Vector3> nodes;            // from the start to the hole
    List<Ref<LineRenderer>> lines;  // laid along the track
};

// The tracks of a level: smooth curves through their corners.
class Paths : public kits::WithInstance<Paths> {
public:
    List<List<Vector3>> waypoints;  // a list a track

    void Awake() override;
    Vector3 PlaceAt(int track, float way, int& pathIndex) const;  // held at both ends
    float Length(int track) const { return ways_[track].Last(); }
    float WayOf(int track, int pathIndex) const { return ways_[track][pathIndex]; }

private:
    List<List<float>> ways_;  // from the first point to each point
};

// What the balls and their effects are made of.
class MonoUtils : public kits::WithInstance<MonoUtils> {
public:
    List<Ref<Template>> spheres;  // by colour; their number is that of the colours in play
    List<Ref<Material>> sphereMaterials;
    List<Ref<Template>> sphereColors;  // colour changers
    Ref<Template> pusher, multiColor, bomb, hidden, black;
    List<Ref<Template>> sphereExplosions, colorExplosions;  // by type; by colour
    Ref<Template> otherSphereExplosion, bombExplosion, hiddenExplosion, rainBomb;
    List<Ref<Template>> trace;  // for one track, for two
    Ref<Transform> coinMoveTarget;
    Ref<Template> smokeHoleTemplate, ballShadow, iceCover;
    List<Ref<Sprite>> iceCoverSprites;  // for one layer, two …
    List<Ref<Template>> breakIceFx;     // by the layers that are left
    Ref<Transform> scoreMoveTarget;
    Ref<Template> bonusText;
    List<Ref<Template>> items;

    Ref<Template> ExplosionOf(Sphere::Type type) const;
    Ref<Template> ColorExplosion(int color) const;
};

// How many balls of a colour are on the tracks.
struct SphereType {
    Sphere::Type type = Sphere::Type::Sphere1;
    int number = 0;
};

// A track with its chain: feeds the waves, moves the segments, bursts runs and closes the gaps.
class SphereController : public Component {
public:
    using Type = Sphere::Type;
    static constexpr Type AnyColor = Type(-1);

    List<Ref<Sphere>> spheres;  // the chain, from the hole to the start
    int index = 0;
    static inline int lastSphere = 0, sameSpheres = 0;  // the feeder's last colour, and how often in a row
    Ref<SceneObject> smokeHole;
    static inline List<SphereType> currentTypes;
    List<Ref<Sphere>> listPushers, listMultiColors;
    float defaultSpeed = 0, leaderBeginSpeed = 0;
    static inline Ref<Attacks> attacks;
    bool completeSpawning = false;           // the last wave is on the track
    static inline float beginDelayTime = 0;  // since when the wave waits

    void Start() override;
    void Update() override;
    void OnDestroy() override { attacks = nullptr; }

    static Ref<Sphere> Spawn(Type type);  // AnyColor: one that is on the tracks
    Ref<Sphere> Spawn(bool isLeader, Type type);
    void Insert(Ref<Sphere> sphere, int at);
    void OnListSpheresChanged(Ref<Sphere> sphere, int minForExploding);
    void ExplodeBalls(List<Ref<Sphere>> balls);
    void OnBombTouchSphere(Ref<Sphere> sphere) { ExplodeBalls(sphere->GetAroundSpheres(2)); }
    void ChangeSphereType(Ref<Sphere> sphere, Type newType);
    void ArrangeSpheres(bool isExploding);
    void Reverse(Ref<Sphere> tail, bool isExploding);
    void DoReverse(Ref<Sphere> tail);
    void Stop(Ref<Sphere> head) { head->speed = 0; }
    void StopAll();
    void Resume();
    void BeginBackwarding();
    void EndBackwarding();
    float DistanceToLast() const;

    float Length() const { return Paths::Instance->Length(index); }
    Vector3 PlaceAt(float way, int& pathIndex) const { return Paths::Instance->PlaceAt(index, way, pathIndex); }
    Vector3 PlaceAt(float way) const {
        int any;
        return PlaceAt(way, any);
    }
    Value GetPosition(Vector3 marker, int pathMarker, int side, float distance, int& pathIndex) const;  // a place, or none
    void CheckSmoke();

private:
    static int GetNormalRandom();
    static void Count(const Sphere& sphere, int change);
    static List<std::string> CodesOf(const Attack& attack);
    Routine SpawnWaves();
    bool Feed(const std::string& code);  // false: there is no room yet
    void MoveHead(Ref<Sphere> head);
    void Meet(Ref<Sphere> rear, Ref<Sphere> front);
    void OnSphereDestroyed(Ref<Sphere> sphere);
    Routine GiveEndBonuses(float way);
};

}
