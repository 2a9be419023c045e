#pragma once
#include "framework/assets/pools/GameObjectPool.h"

namespace Dravo::Base {

struct CachedTypeInfo {
    std::string cacheType;
    int maxCachedCount = 0;
};

struct BaseGameObjectInfo {
    int refrence = 0;
    float time = 0;  // when it came out of its pool
    std::string assetbundleName, assetName;
    Ref<Object> gameObject;
    std::string orgObjName;
};

// The instances of one cache type. For their pools all of them are in use, the idle ones too.
class CachedInfo : public std::enable_shared_from_this<CachedInfo> {
public:
    int maxCachedCount;
    Ref<Object> prefab;  // the scripts' own

    explicit CachedInfo(int maxCachedCount) : maxCachedCount(maxCachedCount) {}
    void GetAsyncWithCache(const std::string& assetBundleName, const std::string& assetName, const GameObjectPool::PoolCallback& callback,
                           bool autoRelease);
    bool Release(const Ref<Object>& obj);  // false: it isn't out under this type
    void ClearCache();
    void Forget(const Ref<Object>& obj);

private:
    std::map<int, BaseGameObjectInfo> usedObj;  // by instance id
    List<BaseGameObjectInfo> unusedObj;         // the latest first
};

// Objects that come and go very often. What is returned under a cache type stays in a short list of that type, and the next
// request for the same asset has it at once; what falls off the end of the list goes back to its GameObjectPool.
class CachedGameObjectPool : public std::enable_shared_from_this<CachedGameObjectPool> {
public:
    static inline std::string Cached_Type_Character = "character";
    static inline int AllMaxCachedCount = 60;  // no list that is made from now on is longer
    static constexpr int defaultCachedCount = 20;
    static List<std::shared_ptr<CachedTypeInfo>> cachedTypeInfo;  // the longest lists of some types
    static inline std::map<std::string, std::shared_ptr<CachedTypeInfo>> cachedTypeMap;
    std::map<std::string, std::shared_ptr<CachedInfo>> cachedPool;  // by cache type

    static void Initialize();
    static void ResetAllMaxCachedCount(int count);

    void GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
                           const GameObjectPool::PoolCallback& callback, bool autoRelease);
    void Release(const std::string& cacheType, const Ref<Object>& obj);
    void Clear();
    void Forget(const Ref<Object>& obj);  // it has gone back to its pool, by whatever way
};

}
