#include "framework/update/local/LocalData.h"

#include "engine/core/engine.h"
#include "engine/data/preferences.h"

using namespace engine;

DESCRIBE(LocalData) {
    METHODS(GetInt, GetFloat, GetString, GetBool, SetInt, SetFloat, SetString, SetBool, ChangeBool, GetVector2, GetVector3, GetVector4,
            SetVector2, SetVector3, SetVector4, SaveListInt, SaveListString, AddListInt, AddListString, AddRangeListInt, AddRangeListString,
            SetListInt, SetListString, SetListIntElement, SetListStringElement, ClearListInt, ClearListString, Save)
    METHOD(GetListInt, [](const std::string& key) { return LocalData::GetListInt(key); })
    METHOD(GetListString, [](const std::string& key) { return LocalData::GetListString(key); })
}

decltype(LocalData::MemorylInt) LocalData::MemorylInt;
decltype(LocalData::MemoryFloat) LocalData::MemoryFloat;
decltype(LocalData::MemoryString) LocalData::MemoryString;
decltype(LocalData::MemoryBool) LocalData::MemoryBool;
decltype(LocalData::MemoryVector2) LocalData::MemoryVector2;
decltype(LocalData::MemoryVector3) LocalData::MemoryVector3;
decltype(LocalData::MemoryVector4) LocalData::MemoryVector4;
decltype(LocalData::MemoryListInt) LocalData::MemoryListInt, LocalData::LocalSaveListInt;
decltype(LocalData::MemoryListString) LocalData::MemoryListString, LocalData::LocalSaveListString;

void LocalData::Forget() {
    MemorylInt.clear(), MemoryFloat.clear(), MemoryString.clear(), MemoryBool.clear();
    MemoryVector2.clear(), MemoryVector3.clear(), MemoryVector4.clear();
    MemoryListInt.clear(), LocalSaveListInt.clear(), MemoryListString.clear(), LocalSaveListString.clear();
}
static const AtStage ended(Stage::Stopped, LocalData::Forget);

// The value in memory; `read` fetches one that isn't there yet.
template<class T, class F> static T& Known(std::map<std::string, T>& memory, const std::string& key, F read) {
    auto found = memory.find(key);
    return found == memory.end() ? memory[key] = read() : found->second;
}

int LocalData::GetInt(const std::string& key, int otherwise) {
    return Known(MemorylInt, key, [&] { return Preferences::GetInt(key, otherwise); });
}
float LocalData::GetFloat(const std::string& key, float otherwise) {
    return Known(MemoryFloat, key, [&] { return Preferences::GetFloat(key, otherwise); });
}
std::string LocalData::GetString(const std::string& key, const std::string& otherwise) {
    return Known(MemoryString, key, [&] { return Preferences::GetText(key, otherwise); });
}
bool LocalData::GetBool(const std::string& key, bool otherwise) {
    return Known(MemoryBool, key, [&] { return Preferences::GetInt(key, otherwise) == 1; });
}
void LocalData::SetInt(const std::string& key, int value) { Preferences::SetInt(key, MemorylInt[key] = value); }
void LocalData::SetFloat(const std::string& key, float value) { Preferences::SetFloat(key, MemoryFloat[key] = value); }
void LocalData::SetString(const std::string& key, const std::string& value) { Preferences::SetText(key, MemoryString[key] = value); }
void LocalData::SetBool(const std::string& key, bool value) { Preferences::SetInt(key, MemoryBool[key] = value); }
void LocalData::ChangeBool(const std::string& key, bool otherwise) { SetBool(key, !GetBool(key, otherwise)); }

Vector2 LocalData::GetVector2(const std::string& key, float x, float y) {
    return Known(MemoryVector2, key, [&] { return Preferences::Has(key + "x") ? Vector2(GetFloat(key + "x"), GetFloat(key + "y")) : Vector2(x, y); });
}
Vector3 LocalData::GetVector3(const std::string& key, float x, float y, float z) {
    return Known(MemoryVector3, key, [&] {
        return Preferences::Has(key + "x") ? Vector3(GetFloat(key + "x"), GetFloat(key + "y"), GetFloat(key + "z")) : Vector3(x, y, z);
    });
}
Vector4 LocalData::GetVector4(const std::string& key, float x, float y, float z, float w) {
    return Known(MemoryVector4, key, [&] {
        return Preferences::Has(key + "x") ? Vector4(GetFloat(key + "x"), GetFloat(key + "y"), GetFloat(key + "z"), GetFloat(key + "w")) : Vector4(x, y, z, w);
    });
}
void LocalData::SetVector2(const std::string& key, float x, float y) {
    MemoryVector2[key] = Vector2(x, y);
    SetFloat(key + "x", x), SetFloat(key + "y", y);
}
void LocalData::SetVector3(const std::string& key, float x, float y, float z) {
    MemoryVector3[key] = Vector3(x, y, z);
    SetFloat(key + "x", x), SetFloat(key + "y", y), SetFloat(key + "z", z);
}
void LocalData::SetVector4(const std::string& key, float x, float y, float z, float w) {
    MemoryVector4[key] = Vector4(x, y, z, w);
    SetFloat(key + "x", x), SetFloat(key + "y", y), SetFloat(key + "z", z), SetFloat(key + "w", w);
}

// ---- lists -----------------------------------------------------------------------------------------------------------------

static std::string Place(const std::string& key, size_t i) { return Format("{}_LI_{}", key, i); }
static std::string Size(const std::string& key) { return key + "_LIcount"; }

template<class L, class Get> static L& Loaded(std::map<std::string, L>& memory, std::map<std::string, L>& saved, const std::string& key, const L* otherwise, Get get) {
    return Known(memory, key, [&] {
        L list;
        for (int i = 0, count = LocalData::GetInt(Size(key)); i < count; ++i) list.Add(get(Place(key, size_t(i))));
        saved[key] = list;
        return list.empty() && otherwise ? *otherwise : list;
    });
}

template<class L, class Set> static void Store(const L& list, L& saved, const std::string& key, Set set) {
    LocalData::SetInt(Size(key), list.count());
    for (size_t i = 0; i < list.size(); ++i)
        if (i >= saved.size() || saved[i] != list[i]) set(Place(key, i), list[i]);
    saved = list;
}

LocalData::Ints& LocalData::GetListInt(const std::string& key, const Ints* otherwise) {
    return Loaded(MemoryListInt, LocalSaveListInt, key, otherwise, [](const std::string& place) { return GetInt(place); });
}
LocalData::Texts& LocalData::GetListString(const std::string& key, const Texts* otherwise) {
    return Loaded(MemoryListString, LocalSaveListString, key, otherwise, [](const std::string& place) { return GetString(place); });
}
void LocalData::SaveListInt(const std::string& key) { Store(GetListInt(key), LocalSaveListInt[key], key, SetInt); }
void LocalData::SaveListString(const std::string& key) { Store(GetListString(key), LocalSaveListString[key], key, SetString); }

void LocalData::AddRangeListInt(const std::string& key, const Ints& list) { GetListInt(key).AddRange(list), SaveListInt(key); }
void LocalData::AddRangeListString(const std::string& key, const Texts& list) { GetListString(key).AddRange(list), SaveListString(key); }
void LocalData::SetListInt(const std::string& key, const Ints& list) { GetListInt(key) = Ints(list), SaveListInt(key); }
void LocalData::SetListString(const std::string& key, const Texts& list) { GetListString(key) = Texts(list), SaveListString(key); }
void LocalData::SetListIntElement(const std::string& key, int index, int value) {
    auto& list = GetListInt(key);
    if (index >= 0 && index < list.count()) list[size_t(index)] = value;
    SaveListInt(key);
}
void LocalData::SetListStringElement(const std::string& key, int index, const std::string& value) {
    auto& list = GetListString(key);
    if (index >= 0 && index < list.count()) list[size_t(index)] = value;
    SaveListString(key);
}
void LocalData::ClearListInt(const std::string& key) { SetListInt(key, {}); }
void LocalData::ClearListString(const std::string& key) { SetListString(key, {}); }
