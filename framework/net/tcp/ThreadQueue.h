#pragma once
// Hands messages and buffers from one thread to another without a lock and, in steady traffic, without an allocation.
#include "engine/core/log.h"

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

namespace Dravo::Base {

template<class T> struct QueueNode {
    T item{};
    std::atomic<QueueNode*> next = nullptr;
};

// One thread pushes, one pops. Nodes are mere carriers: the one that comes out is rarely the one that went in with the value.
template<class T> class ThreadQueue {
public:
    using Node = std::unique_ptr<QueueNode<T>>;

    ThreadQueue() : m_oHeadNode(new QueueNode<T>), m_oTailNode(m_oHeadNode) {}
    ~ThreadQueue() {
        Release();
        delete m_oHeadNode;
    }
    ThreadQueue(const ThreadQueue&) = delete;
    ThreadQueue& operator=(const ThreadQueue&) = delete;

    // The tail is always an empty node: the value goes there, and the pushed node becomes the next tail.
    void Push(Node node) {
        m_oTailNode->item = std::move(node->item);
        node->next.store(nullptr, std::memory_order_relaxed);
        auto* tail = std::exchange(m_oTailNode, node.release());
        m_nPushCount.fetch_add(1, std::memory_order_relaxed);
        tail->next.store(m_oTailNode, std::memory_order_release);
    }

    Node Pop() {
        auto* next = m_oHeadNode->next.load(std::memory_order_acquire);
        if (!next) return nullptr;
        m_nPopCount.fetch_add(1, std::memory_order_relaxed);
        Node head(std::exchange(m_oHeadNode, next));
        head->next.store(nullptr, std::memory_order_relaxed);
        return head;
    }

    bool IsEmpty() const { return !m_oHeadNode->next.load(std::memory_order_acquire); }
    int Size() const { return static_cast<int>(m_nPushCount - m_nPopCount); }
    void Release() {
        while (Pop()) {}
    }

private:
    QueueNode<T>* m_oHeadNode;  // the popping thread's
    QueueNode<T>* m_oTailNode;  // the pushing thread's
    std::atomic<unsigned> m_nPushCount = 0, m_nPopCount = 0;
};

// The same for plain values; it keeps its own spare nodes.
template<class T> class ThreadQueueEx {
public:
    explicit ThreadQueueEx(T none = {}) : m_defT(std::move(none)) {}

    void Push(T value) {
        auto node = m_queueRecyle.Pop();
        if (!node) node = std::make_unique<QueueNode<T>>();
        node->item = std::move(value);
        m_queueNormal.Push(std::move(node));
    }

    T Pop() {
        auto node = m_queueNormal.Pop();
        if (!node) return m_defT;
        T value = std::exchange(node->item, m_defT);
        m_queueRecyle.Push(std::move(node));
        return value;
    }

    bool IsEmpty() const { return m_queueNormal.IsEmpty(); }
    int Size() const { return m_queueNormal.Size(); }
    void Release() {
        m_queueNormal.Release();
        m_queueRecyle.Release();
    }

private:
    ThreadQueue<T> m_queueNormal, m_queueRecyle;
    T m_defT;
};

struct ByteData {
    std::unique_ptr<char[]> data;  // not cleared: whoever takes a buffer fills it
    int size = 0;                  // room
    int nLen = 0;                  // in use

    static ByteData WithRoom(int size) { return {std::make_unique_for_overwrite<char[]>(size_t(size)), size, 0}; }
};
using Buffer = ThreadQueue<ByteData>::Node;

// Spare buffers by size. One thread's own.
class MemPool {
public:
    Buffer Aloc(int nSize);  // room for more than `nSize` bytes up to 1023, else for exactly as many
    void Recycle(Buffer node);
    void SetMaxQueueSize(int nSize) { m_nQueueMaxSize = nSize; }
    void Release() { m_dicMemPool.clear(); }
    static int GetBoundSize(int nSize);  // 0: too large for any class

private:
    std::map<int, ThreadQueue<ByteData>> m_dicMemPool;
    int m_nQueueMaxSize = 30;
};

// Buffers that another thread uses and gives back. Aloc, Update and Push are the owner's, Recycle and Pop the other's.
class ThreadDataSwap {
public:
    Buffer Aloc(int nSize) { return m_oMemPool.Aloc(nSize); }
    void Update();  // takes back what has been recycled
    void Recycle(Buffer node) { m_oRecycleQueue.Push(std::move(node)); }
    void Push(Buffer node) { m_oDataQueue.Push(std::move(node)); }
    Buffer Pop() { return m_oDataQueue.Pop(); }
    int DataCount() const { return m_oDataQueue.Size(); }
    void Release();

private:
    MemPool m_oMemPool;
    ThreadQueue<ByteData> m_oDataQueue, m_oRecycleQueue;
};

// Any number of threads push; one takes over all that has come so far with Switch, and then pops it.
template<class T> class SwitchQueue {
public:
    void Push(T item) {
        std::lock_guard lock(locker);
        mProduceQueue.push_back(std::move(item));
    }
    void Switch() {
        std::lock_guard lock(locker);
        mConsumeQueue.swap(mProduceQueue);
    }
    bool Empty() const { return mConsumeQueue.empty(); }
    T Pop() {
        if (Empty()) throw engine::Error("The queue is empty");
        T item = std::move(mConsumeQueue.front());
        mConsumeQueue.pop_front();
        return item;
    }
    void Clear() {
        std::lock_guard lock(locker);
        mProduceQueue.clear();
        mConsumeQueue.clear();
    }

private:
    std::deque<T> mProduceQueue, mConsumeQueue;
    std::mutex locker;
};

}
