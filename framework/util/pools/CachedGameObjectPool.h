#pragma once
#include "framework/util/pools/GameObjectPool.h"

namespace Dravo::Base {

struct CachedTypeInfo {
    std::string cacheType;
    int maxCachedCount = 0;
};

// Objects that come and go very often. What is returned under a cache type stays in a short list of that type, and the next
// request for the same asset has it at once; what falls off the end of the list goes back to its GameObjectPool.
class CachedGameObjectPool {
public:
    struct BaseGameObjectInfo {
        std::string assetbundleName, assetName;
        Ref<Object> gameObject;
    };
    struct CachedInfo {
        int maxCachedCount = 0;
        Ref<Object> prefab;                                    // the scripts' own
        std::map<Ref<Object>, BaseGameObjectInfo> usedObj;
        List<BaseGameObjectInfo> unusedObj;                    // the latest first
    };
    std::map<std::string, std::shared_ptr<CachedInfo>> cachedPool;             // by cache type

    static std::string Cached_Type_Character;
    static int AllMaxCachedCount;                              // no list that is made from now on is longer
    static List<CachedTypeInfo> cachedTypeInfo;                // longest lists of some types
    static constexpr int defaultCachedCount = 20;

    static void Initialize();
    static void ResetAllMaxCachedCount(int count);

    void GetAsyncWithCache(const std::string& cacheType, const std::string& assetBundleName, const std::string& assetName,
        const GameObjectPool::PoolCallback& callback, bool autoRelease);
    void Release(const std::string& cacheType, const Ref<Object>& obj);
    void Clear();
};

}
