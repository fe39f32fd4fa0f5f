#pragma once

#include <memory>

// A call that pumps messages or raises an event may end the object that made it. The object asks afterwards:
//
//     const CLifeWatch watch = m_lifetime.Watch();
//     m_controller.FireEvent(event);
//     if (watch.HasEnded()) return;
class CLifeWatch
{
public:
    explicit CLifeWatch(std::weak_ptr<void> life) : m_life(std::move(life)) {}

    bool HasEnded() const { return m_life.expired(); }

private:
    std::weak_ptr<void> m_life;
};

class CLifetime
{
public:
    CLifetime() = default;
    CLifetime(const CLifetime&) = delete;
    CLifetime& operator=(const CLifetime&) = delete;

    CLifeWatch Watch() const { return CLifeWatch(m_life); }

private:
    const std::shared_ptr<void> m_life = std::make_shared<char>();
};
