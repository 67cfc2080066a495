#include "kit/demo/queue.h"

#include <fmt/format.h>

#include "engine/base/log.h"

namespace game::kit {

using engine::SceneObject;
using engine::log::Error;
using glm::vec3;

// QueueController

const QueueModel::Waiting* QueueController::Find(const IQueueEventsListener& queueElement) const {
    const auto found = std::ranges::find_if(
        _model.queue, [&](const auto& waiting) { return waiting.element && &*waiting.element == &queueElement; });
    return found == _model.queue.end() ? nullptr : &*found;
}

IQueueEventsListener* QueueController::ElementAt(int index) const {
    return IsTaken(index) ? _model.queue[static_cast<size_t>(index)].element.Get() : nullptr;
}

float QueueController::GetTimeWaitingInQueue(const IQueueEventsListener& queueElement) const {
    const QueueModel::Waiting* waiting = Find(queueElement);
    return waiting ? waiting->time : -1;
}

bool QueueController::Enqueue(IQueueEventsListener& queueElement) {
    constexpr std::string_view unable = "Unable to enqueue new element in queue.";
    const char* reason = !IsOpen()                  ? "Queue is closed, it must be openned first."
                         : IsFull()                 ? "Queue is full."
                         : IsEnqueued(queueElement) ? "Element is already inside that queue."
                                                    : nullptr;
    if (reason) {
        Error("{} {}", unable, reason);
        return false;
    }
    _model.queue.push_back({queueElement});
    queueElement.OnAssignQueuePosition(GetPosition(QueueCount() - 1));
    return true;
}

IQueueEventsListener* QueueController::Dequeue() {
    if (!IsOpen()) {
        Error("Unable to dequeue new element in queue. Queue is closed, it must be openned first.");
        return nullptr;
    }
    if (QueueCount() == 0) {
        Error("No queue element to dequeue. Queue is empty.");
        return nullptr;
    }
    IQueueEventsListener* first = ElementAt(0);
    _model.queue.erase(_model.queue.begin());
    if (first) first->OnFinishQueue();
    return first;
}

void QueueController::AdvanceQueue() {
    for (int slot = 0; slot < QueueCount(); ++slot) {
        if (IQueueEventsListener* element = ElementAt(slot))
            element->OnAssignQueuePosition(GetPosition(slot));
        else
            Error("Found a NO_ELEMENT reference while trying to advance the queue. This should NOT happen.");
    }
}

void QueueController::Close() {
    _model.isOpen = false;
    while (!_model.queue.empty()) {
        const auto last = _model.queue.back().element;
        if (last) last->OnCloseQueue();
        if (!_model.queue.empty()) _model.queue.pop_back();
    }
}

void QueueController::Tick(float deltaTime) {
    if (!_model.hasTimeOut) return;
    std::vector<engine::Ref<IQueueEventsListener>> late;
    for (QueueModel::Waiting& waiting : _model.queue) {
        waiting.time += deltaTime;
        if (waiting.time >= _model.timeOutDuration && !std::exchange(waiting.isTimedOut, true))
            late.push_back(waiting.element);
    }
    for (const auto& element : late)
        if (element) element->OnQueueWaitTimeOut();
}

// QueueView

void QueueView::ScanPoints() {
    _points.clear();
    const auto& children = Host().Children();
    for (size_t i = 0; i < children.size(); ++i) {
        const bool isEntry = i + 1 == children.size();
        children[i]->SetName(isEntry ? "Entry" : fmt::format("{:02}", i + 1));
        if (isEntry)
            _entry = *children[i];
        else
            _points.emplace_back(*children[i]);
    }
}

const SceneObject* QueueView::GetPoint(int index) const {
    return _points.empty() ? nullptr : _points[static_cast<size_t>(std::clamp(index, 0, Capacity() - 1))].Get();
}

vec3 QueueView::GetQueueWorldPosition(int slotIndex) const {
    const SceneObject* point = GetPoint(slotIndex);
    return point ? point->WorldPosition() : QueueConstants::INVALID_QUEUE_POSITION;
}

glm::quat QueueView::GetQueueWorldRotation(int slotIndex) const {
    const SceneObject* point = GetPoint(slotIndex);
    return point ? point->WorldRotation() : QueueConstants::INVALID_QUEUE_ROTATION;
}

void QueueView::AddPoint() {
    constexpr float gap = 0.5f;
    Host().AddChild("New Queue Point");
    ScanPoints();
    if (_points.empty()) return; // the first one stays in the middle
    const vec3 last = _points.back()->WorldPosition();
    vec3 onwards = Host().WorldRotation() * vec3(0, 0, -1); // behind it, as long as nothing says where the line goes
    if (_points.size() > 1) {
        const vec3 line = last - _points[_points.size() - 2]->WorldPosition();
        if (glm::length(line) > 0) onwards = glm::normalize(line);
    }
    _entry->SetWorldPosition(last + gap * onwards);
}

void QueueView::RemovePoint() {
    ScanPoints();
    if (!_entry) return;
    _entry->Destroy();
    ScanPoints();
}

const auto type = engine::ComponentType::Of<QueueView>("QueueView");

} // namespace game::kit
