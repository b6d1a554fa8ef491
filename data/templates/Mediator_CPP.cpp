#include <string>
#include <vector>

class Member;

// The members know the room and not each other.
class Room {
 public:
  void Join(Member& member) { members_.push_back(&member); }
  void Send(const Member& from, const std::string& message);

 private:
  std::vector<Member*> members_;
};

class Member {
 public:
  explicit Member(Room& room) : room_(room) { room.Join(*this); }
  virtual ~Member() = default;
  void Say(const std::string& message) { room_.Send(*this, message); }
  virtual void Hear(const std::string& message) = 0;

 private:
  Room& room_;
};

inline void Room::Send(const Member& from, const std::string& message) {
  for (Member* member : members_) {
    if (member != &from) member->Hear(message);
  }
}
