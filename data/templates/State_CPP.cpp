#include <memory>

class Door;

// What the door does depends on the state that it is in.
class DoorState {
 public:
  virtual ~DoorState() = default;
  virtual void Push(Door& door) = 0;
};

class Door {
 public:
  Door();
  void Push() {
    const std::unique_ptr<DoorState> now = std::move(state_);
    now->Push(*this);
  }
  void Enter(std::unique_ptr<DoorState> state) { state_ = std::move(state); }

 private:
  std::unique_ptr<DoorState> state_;
};

class Open : public DoorState {
 public:
  void Push(Door& door) override;
};

class Closed : public DoorState {
 public:
  void Push(Door& door) override { door.Enter(std::make_unique<Open>()); }
};

inline void Open::Push(Door& door) { door.Enter(std::make_unique<Closed>()); }
inline Door::Door() : state_(std::make_unique<Closed>()) {}
