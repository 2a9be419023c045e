#include "framework/util/local/LocalData.h"

#include "engine/core/begins-anew.h"
#include "engine/data/preferences.h"

using namespace engine;
using Ints = LocalData::Ints;
using Texts = LocalData::Texts;

DESCRIBE(LocalData::Ints) {}  // so that scripts, too, get the lists themselves
DESCRIBE(LocalData::Texts) {}
DESCRIBE(LocalData) {
    METHODS(GetInt, GetFloat, GetString, GetBool, SetInt, SetFloat, SetString, SetBool, ChangeBool, GetVector2, GetVector3, GetVector4,
            SetVector2, SetVector3, SetVector4, GetListInt, GetListString, SaveListInt, SaveListString, AddListInt, AddListString,
            AddRangeListInt, AddRangeListString, SetListInt, SetListString, SetListIntElement, SetListStringElement, ClearListInt,
            ClearListString, Save)
}

namespace {

template<class T> using Values = std::map<std::string, T>;

struct Known {
    Values<int> MemorylInt;
    Values<float> MemoryFloat;
    Values<std::string> MemoryString;
    Values<bool> MemoryBool;
    Values<Vector2> MemoryVector2;
    Values<Vector3> MemoryVector3;
    Values<Vector4> MemoryVector4;
    Values<std::shared_ptr<Ints>> MemoryListInt;
    Values<std::shared_ptr<Texts>> MemoryListString;

    // As they lie in storage. Only lists can differ from that: everything else is written at once.
    Values<Ints> LocalSaveListInt;
    Values<Texts> LocalSaveListString;
} known;
const BeginsAnew nothingKnown(known);

// The value in memory; `read` fetches one that isn't there yet.
template<class T> T& Recall(Values<T>& memory, const std::string& key, auto read) {
    auto found = memory.find(key);
    return found == memory.end() ? memory[key] = read() : found->second;
}

}

int LocalData::GetInt(const std::string& key, int otherwise) {
    return Recall(known.MemorylInt, key, [&] { return Preferences::GetInt(key, otherwise); });
}
float LocalData::GetFloat(const std::string& key, float otherwise) {
    return Recall(known.MemoryFloat, key, [&] { return Preferences::GetFloat(key, otherwise); });
}
std::string LocalData::GetString(const std::string& key, const std::string& otherwise) {
    return Recall(known.MemoryString, key, [&] { return Preferences::GetText(key, otherwise); });
}
bool LocalData::GetBool(const std::string& key, bool otherwise) {
    return Recall(known.MemoryBool, key, [&] { return Preferences::GetInt(key, otherwise) == 1; });
}
void LocalData::SetInt(const std::string& key, int value) { Preferences::SetInt(key, known.MemorylInt[key] = value); }
void LocalData::SetFloat(const std::string& key, float value) { Preferences::SetFloat(key, known.MemoryFloat[key] = value); }
void LocalData::SetString(const std::string& key, const std::string& value) { Preferences::SetText(key, known.MemoryString[key] = value); }
void LocalData::SetBool(const std::string& key, bool value) { Preferences::SetInt(key, known.MemoryBool[key] = value); }
void LocalData::ChangeBool(const std::string& key, bool otherwise) { SetBool(key, !GetBool(key, otherwise)); }

// ---- vectors ---------------------------------------------------------------------------------------------------------------

template<class V> static V GetVector(Values<V>& memory, const std::string& key, V otherwise) {
    return Recall(memory, key, [&] {
        if (!Preferences::Has(key + "x")) return otherwise;
        std::array<float, sizeof(V) / sizeof(float)> parts;
        for (size_t i = 0; i < parts.size(); ++i) parts[i] = LocalData::GetFloat(key + "xyzw"[i]);
        return std::make_from_tuple<V>(parts);
    });
}

template<class V> static void SetVector(Values<V>& memory, const std::string& key, auto... parts) {
    memory[key] = V(parts...);
    for (int i = 0; float part : {parts...}) LocalData::SetFloat(key + "xyzw"[i++], part);
}

Vector2 LocalData::GetVector2(const std::string& key, float x, float y) { return GetVector(known.MemoryVector2, key, {x, y}); }
Vector3 LocalData::GetVector3(const std::string& key, float x, float y, float z) { return GetVector(known.MemoryVector3, key, {x, y, z}); }
Vector4 LocalData::GetVector4(const std::string& key, float x, float y, float z, float w) {
    return GetVector(known.MemoryVector4, key, {x, y, z, w});
}
void LocalData::SetVector2(const std::string& key, float x, float y) { SetVector(known.MemoryVector2, key, x, y); }
void LocalData::SetVector3(const std::string& key, float x, float y, float z) { SetVector(known.MemoryVector3, key, x, y, z); }
void LocalData::SetVector4(const std::string& key, float x, float y, float z, float w) { SetVector(known.MemoryVector4, key, x, y, z, w); }

// ---- lists -----------------------------------------------------------------------------------------------------------------

static std::string Place(const std::string& key, int i) { return Format("{}_LI_{}", key, i); }
static std::string Size(const std::string& key) { return key + "_LIcount"; }

template<class L> static std::shared_ptr<L> LoadList(L& saved, const std::string& key, const L& otherwise, auto get) {
    for (int i = 0, count = LocalData::GetInt(Size(key)); i < count; ++i) saved.Add(get(Place(key, i), {}));
    return std::make_shared<L>(saved.empty() ? otherwise : saved);
}

template<class L> static void StoreList(const L& list, L& saved, const std::string& key, auto set) {
    LocalData::SetInt(Size(key), list.count());
    for (int i = 0; i < list.count(); ++i)
        if (i >= saved.count() || saved[i] != list[i]) set(Place(key, i), list[i]);
    saved = list;
}

std::shared_ptr<Ints> LocalData::GetListInt(const std::string& key, const Ints& otherwise) {
    return Recall(known.MemoryListInt, key, [&] { return LoadList(known.LocalSaveListInt[key], key, otherwise, GetInt); });
}
std::shared_ptr<Texts> LocalData::GetListString(const std::string& key, const Texts& otherwise) {
    return Recall(known.MemoryListString, key, [&] { return LoadList(known.LocalSaveListString[key], key, otherwise, GetString); });
}

void LocalData::SaveListInt(const std::string& key) { StoreList(*GetListInt(key), known.LocalSaveListInt[key], key, SetInt); }
void LocalData::SaveListString(const std::string& key) { StoreList(*GetListString(key), known.LocalSaveListString[key], key, SetString); }

void LocalData::AddRangeListInt(const std::string& key, const Ints& list) {
    GetListInt(key)->AddRange(list);
    SaveListInt(key);
}
void LocalData::AddRangeListString(const std::string& key, const Texts& list) {
    GetListString(key)->AddRange(list);
    SaveListString(key);
}

void LocalData::SetListInt(const std::string& key, const Ints& list) {
    *GetListInt(key) = list;
    SaveListInt(key);
}
void LocalData::SetListString(const std::string& key, const Texts& list) {
    *GetListString(key) = list;
    SaveListString(key);
}

void LocalData::SetListIntElement(const std::string& key, int index, int value) {
    if (auto& list = *GetListInt(key); index >= 0 && index < list.count()) list[index] = value;
    SaveListInt(key);
}
void LocalData::SetListStringElement(const std::string& key, int index, const std::string& value) {
    if (auto& list = *GetListString(key); index >= 0 && index < list.count()) list[index] = value;
    SaveListString(key);
}
