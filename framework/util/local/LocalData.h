#pragma once
#include "engine/core/list.h"
#include "engine/math/math.h"

#include <memory>
#include <string>

// Stored preferences with more kinds of values. What has been read or written once is answered from memory, so a key's first
// default stays until it is set. A vector lies in storage as "posx", "posy" …, a list as "L_LIcount" and "L_LI_0", "L_LI_1" …
class LocalData {
public:
    using Ints = engine::List<int>;
    using Texts = engine::List<std::string>;

    static int GetInt(const std::string& key, int otherwise = 0);
    static float GetFloat(const std::string& key, float otherwise = 0);
    static std::string GetString(const std::string& key, const std::string& otherwise = "");
    static bool GetBool(const std::string& key, bool otherwise = false);
    static void SetInt(const std::string& key, int value);
    static void SetFloat(const std::string& key, float value);
    static void SetString(const std::string& key, const std::string& value);
    static void SetBool(const std::string& key, bool value);
    static void ChangeBool(const std::string& key, bool otherwise = false);

    static engine::Vector2 GetVector2(const std::string& key, float x = 0, float y = 0);
    static engine::Vector3 GetVector3(const std::string& key, float x = 0, float y = 0, float z = 0);
    static engine::Vector4 GetVector4(const std::string& key, float x = 0, float y = 0, float z = 0, float w = 0);
    static void SetVector2(const std::string& key, float x, float y);
    static void SetVector3(const std::string& key, float x, float y, float z);
    static void SetVector4(const std::string& key, float x, float y, float z, float w);

    // The list itself: what is changed in it is written by the next Save… of its key.
    static std::shared_ptr<Ints> GetListInt(const std::string& key, const Ints& otherwise = {});
    static std::shared_ptr<Texts> GetListString(const std::string& key, const Texts& otherwise = {});
    static void SaveListInt(const std::string& key);
    static void SaveListString(const std::string& key);
    static void AddListInt(const std::string& key, int value) { AddRangeListInt(key, {value}); }
    static void AddListString(const std::string& key, const std::string& value) { AddRangeListString(key, {value}); }
    static void AddRangeListInt(const std::string& key, const Ints& list);
    static void AddRangeListString(const std::string& key, const Texts& list);
    static void SetListInt(const std::string& key, const Ints& list);
    static void SetListString(const std::string& key, const Texts& list);
    static void SetListIntElement(const std::string& key, int index, int value);
    static void SetListStringElement(const std::string& key, int index, const std::string& value);
    static void ClearListInt(const std::string& key) { SetListInt(key, {}); }
    static void ClearListString(const std::string& key) { SetListString(key, {}); }
    static void Save() {}  // the engine does
};

struct LocalKey {};
