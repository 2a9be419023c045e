#include "framework/net/tcp/ThreadQueue.h"

namespace Dravo::Base {

static constexpr int m_aryPowerBounds[] = {8, 16, 32, 64, 128, 256, 512, 1024};

int MemPool::GetBoundSize(int nSize) {
    for (int bound : m_aryPowerBounds)
        if (bound > nSize) return bound;
    return 0;
}

Buffer MemPool::Aloc(int nSize) {
    int size = GetBoundSize(nSize);
    if (size) {
        if (auto spare = m_dicMemPool[size].Pop()) {
            spare->item.nLen = 0;
            return spare;
        }
    } else {
        size = nSize;
    }
    auto made = std::make_unique<QueueNode<ByteData>>();
    made->item = ByteData::WithRoom(size);
    return made;
}

void MemPool::Recycle(Buffer node) {
    int size = node->item.size;
    if (GetBoundSize(size - 1) != size) return;
    auto& spares = m_dicMemPool[size];
    if (spares.Size() < m_nQueueMaxSize) spares.Push(std::move(node));
}

void ThreadDataSwap::Update() {
    while (auto node = m_oRecycleQueue.Pop()) m_oMemPool.Recycle(std::move(node));
}

void ThreadDataSwap::Release() {
    m_oMemPool.Release();
    m_oDataQueue.Release();
    m_oRecycleQueue.Release();
}

}
