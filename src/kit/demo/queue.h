#pragma once

#include "engine/scene/template.h"

/// A waiting line before something: a counter, a door.
///
///     QueueController queue(QueueModel(3), view);
///     queue.Initialize();
///     queue.Open();
///     queue.Enqueue(somebody);                     // is told where to stand
///     …
///     queue.Dequeue();                             // the first one is served
///     queue.AdvanceQueue();                        // the others move up
namespace game::kit {

/// Somebody in a queue. OnCloseQueue and OnQueueWaitTimeOut must not change it, as it is still telling the others.
struct IQueueEventsListener {
    virtual ~IQueueEventsListener() = default;
    virtual void OnAssignQueuePosition(const glm::vec3& worldPoint) = 0;
    virtual void OnFinishQueue() = 0; ///< they were served
    virtual void OnCloseQueue() = 0;  ///< they are sent away
    virtual void OnQueueWaitTimeOut() = 0;
};

/// Where its slots are, the first one at the front.
struct IQueueView {
    virtual ~IQueueView() = default;
    virtual int Capacity() const = 0;
    virtual void Initialize() = 0;
    virtual glm::vec3 GetQueueWorldPosition(int slotIndex) const = 0;
    virtual glm::quat GetQueueWorldRotation(int slotIndex) const = 0;
    virtual glm::vec3 GetEntryWorldPoint() const = 0;
    virtual glm::quat GetEntryWorldRotation() const = 0;
};

struct QueueConstants {
    // Of a view without points
    static constexpr glm::vec3 INVALID_QUEUE_POSITION{999, 999, 999};
    static constexpr glm::quat INVALID_QUEUE_ROTATION{999, 999, 999, 999};
};

struct QueueModel {
    struct Waiting {
        engine::Ref<IQueueEventsListener> element; ///< none once it is destroyed
        float time = 0;                            ///< seconds since it came
        bool isTimedOut = false;
    };

    explicit QueueModel(int theCapacity) : capacity(theCapacity) {}
    /// Whoever waits longer than these seconds is told so, once.
    QueueModel(int theCapacity, float theTimeOutDuration)
        : capacity(theCapacity), hasTimeOut(true), timeOutDuration(theTimeOutDuration) {}

    int capacity;
    std::vector<Waiting> queue; ///< in the order in which they came
    bool isOpen = false;
    bool hasTimeOut = false;
    float timeOutDuration = 0;
};

/// What is refused only leaves a line in the log.
class QueueController final : public engine::Object {
public:
    QueueController(QueueModel model, IQueueView& view) : _model(std::move(model)), _view(view) {}

    void Initialize() { _view.Initialize(); }
    /// Nobody is told.
    void Dispose() { _model.queue.clear(); }
    void Open() { _model.isOpen = true; }
    /// Sends all away, the last one first.
    void Close();

    bool Enqueue(IQueueEventsListener& queueElement);
    /// Null if there is nobody, or if the first one was destroyed. The others stay where they are.
    IQueueEventsListener* Dequeue();
    void AdvanceQueue();
    /// Seconds. Whoever has a queue calls it in each frame.
    void Tick(float deltaTime);

    int QueueCount() const { return static_cast<int>(_model.queue.size()); }
    int Capacity() const { return _model.capacity; }
    bool IsOpen() const { return _model.isOpen; }
    bool IsFull() const { return QueueCount() >= Capacity(); }
    bool IsEnqueued(const IQueueEventsListener& queueElement) const { return Find(queueElement) != nullptr; }
    /// True if whoever took the slot was destroyed. False for a slot that nobody has taken.
    bool IsSlotEmpty(int slotIndex) const { return IsTaken(slotIndex) && !ElementAt(slotIndex); }
    /// Null if there is none.
    IQueueEventsListener* ElementAt(int index) const;
    /// Seconds, counted only if the queue has a time-out; -1 if they aren't in the queue.
    float GetTimeWaitingInQueue(const IQueueEventsListener& queueElement) const;

    glm::vec3 GetEntryPosition() const { return _view.GetEntryWorldPoint(); }
    glm::quat GetEntryRotation() const { return _view.GetEntryWorldRotation(); }
    glm::vec3 GetPosition(int index) const { return _view.GetQueueWorldPosition(index); }

private:
    bool IsTaken(int slotIndex) const { return slotIndex >= 0 && slotIndex < QueueCount(); }
    const QueueModel::Waiting* Find(const IQueueEventsListener& queueElement) const;

    QueueModel _model;
    IQueueView& _view;
};

/// Its children are the points, the first one at the front; the last one is where people come.
class QueueView final : public engine::Component, public IQueueView {
public:
    int Capacity() const override { return static_cast<int>(_points.size()); }
    void Initialize() override { ScanPoints(); }
    /// Finds them again after some came or went, and names them.
    void ScanPoints();
    /// Slots beyond the last point share it. Null if there are none.
    const engine::SceneObject* GetPoint(int index) const;
    glm::vec3 GetQueueWorldPosition(int slotIndex) const override;
    glm::quat GetQueueWorldRotation(int slotIndex) const override;
    /// The view's own place where there is no entry.
    glm::vec3 GetEntryWorldPoint() const override { return Entry().WorldPosition(); }
    glm::quat GetEntryWorldRotation() const override { return Entry().WorldRotation(); }

    // For laying out a queue: one makes the entry a point and adds a new entry behind it, the other undoes that

    void AddPoint();
    void RemovePoint();

private:
    const engine::SceneObject& Entry() const { return _entry ? *_entry : Host(); }

    engine::Ref<engine::SceneObject> _entry;
    std::vector<engine::Ref<engine::SceneObject>> _points;
};

} // namespace game::kit
