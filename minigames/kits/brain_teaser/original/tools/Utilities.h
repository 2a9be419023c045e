#pragma once
#include "engine/draw/assets/mesh.h"
#include "engine/draw/camera.h"
#include "minigames/kits/brain_teaser/Utilities.h"

// Small jobs: texts, numbers, shapes, chance, and objects to use again.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;
using brainteaser::Serialization;

struct ParseUtil : brainteaser::Parse {
    using Grid = List<List<int>>;  // rows

    static Vector2 World2ViewPoint(const Ref<Camera>& camera, Vector3 point) { return camera->WorldToScreenPoint(point); }
    static Grid RotateArray(const Grid& grid, bool clockwise);
    static Grid FlipArray(const Grid& grid, bool horizontal);

    static bool CheckPointIsInLine(Vector2 point, Vector2 from, Vector2 to, float range);         // beside it, and so near
    static std::optional<Vector2> IntersectionPoint(Vector2 a, Vector2 b, Vector2 c, Vector2 d);  // of ab and cd; touching isn't crossing
    static bool IsInPolygon(Vector2 point, const List<Vector2>& corners);
    static bool IsInRect(Vector2 p, Rect r) { return p.x >= r.x && p.x <= r.xMax() && p.y >= r.y && p.y <= r.yMax(); }

    // What the game's servers read: AES with the release's key, as base64. Nothing stays nothing.
    static std::string AESEncrypt(const std::string& bytes);
    static std::string AESDecipher(const std::string& text);

    static std::string AddSep(const std::string& text, const std::string& separator);
    static int GetUnicodeCount(const std::string& text);  // UTF-16 units

    static Vector3 GetPosByMatrix(const Matrix4& m) { return m.position(); }
    static Quaternion GetQuaByMatrix(const Matrix4& m) { return Quaternion::LookRotation(m.column(2), m.column(1)); }
    static Vector3 GetScaleByMatrix(const Matrix4& m);  // over all four rows

    static int GetTimestap() { return int(Time::wallMilliseconds() / 1000); }
    static std::string FormatHMSTime(const std::string& format, int seconds);
    static std::string FormatHMTime(const std::string& format, int seconds);
    static std::string FormatMSTime(const std::string& format, int seconds);  // all minutes

    template<class T> static T GetJsonValue(const Json& data, const std::string& key) { return JsonValue<T>(data[key]); }
    template<class T> static bool IsSelectEnum(T one, T flags) { return int(flags) >> (int(one) & 31) & 1; }
};

struct KMBTUtil {
    static std::string FloatToKMBT(float number);  // "12.35K"
};

struct RandomUtil {  // one sequence for the whole game
    static inline brainteaser::ShiftRandom Instance;
    static uint64_t lfsr113() { return Instance.lfsr113(); }
    static uint64_t newRandom(uint64_t max) { return Instance.newRandom(max); }
    static int GetRandom(uint32_t max) { return Instance.GetRandom(max); }
    static void SetStartSeed(uint64_t z1, uint64_t z2, uint64_t z3, uint64_t z4) { Instance.SetStartSeed(z1, z2, z3, z4); }
};

struct StringExtension {
    static std::string GetEnglishName(const std::string& text);     // its letters A to Z
    static std::string GetNameNoBrackets(const std::string& text);  // "Hero (red)" is "Hero"
    static std::string GetLastPartNameOfPath(const std::string& path);
    static int ToInt32(const std::string& text);  // 0 for what is no number
    static int64_t ToInt64(const std::string& text);
    static float ToFloat(const std::string& text);
};

struct MeshUtil {
    static float CalculateVolume(Vector3 a, Vector3 b, Vector3 c, Vector3 scale);  // with the origin; negative when seen from behind
    static Vector3 GetTetrahedronCenter(Vector3 a, Vector3 b, Vector3 c) { return (a + b + c) / 4; }
    static float CalculateSumVolume(const Ref<Mesh>& mesh, Vector3 scale, Vector3& centerOfMass);
    static float CalculateArea(Vector3 a, Vector3 b, Vector3 c, Vector3 scale);
    static float CalculateSumArea(const Ref<Mesh>& mesh, Vector3 scale);
};

struct MemoryUtil {
    static void ClearMemory() { UnloadUnusedAssets(); }
};

struct RangeFloat {
    float min = 0, max = 0;
};

// Objects to use again, the longest idle first.
template<class T> class ObjectPool {
public:
    using Item = std::shared_ptr<T>;

    explicit ObjectPool(std::function<Item()> make = std::make_shared<T>, int count = 0) : make_(std::move(make)) {
        while (count-- > 0) idle_.push_back(make_());
    }
    Item Alloc() {
        if (idle_.empty()) return make_();
        const Item item = idle_.front();
        idle_.pop_front();
        return item;
    }
    void Recycle(const Item& item) {
        if (item) idle_.push_back(item);
    }
    int Count() const { return int(idle_.size()); }

private:
    std::function<Item()> make_;
    std::deque<Item> idle_;
};
// One for each type. Lists and maps come back empty, other objects as they were left.
template<class T> struct ObjectPoolStatic {
    static std::shared_ptr<T> Get() { return pool_.Alloc(); }
    static void Recycle(const std::shared_ptr<T>& item) {
        if constexpr (requires { item->clear(); }) item->clear();
        pool_.Recycle(item);
    }

private:
    static inline ObjectPool<T> pool_;
};
template<class T> using ListPoolStatic = ObjectPoolStatic<List<T>>;
template<class K, class V> using DictionaryPoolStatic = ObjectPoolStatic<std::map<K, V>>;

}
