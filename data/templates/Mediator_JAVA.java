import java.util.ArrayList;
import java.util.List;

// The members know the room and not each other.
class Room {
    private final List<Member> members = new ArrayList<>();

    void join(Member member) {
        members.add(member);
    }

    void send(Member from, String message) {
        for (Member member : members) {
            if (member != from) member.hear(message);
        }
    }
}

abstract class Member {
    private final Room room;

    Member(Room room) {
        this.room = room;
    }

    void say(String message) {
        room.send(this, message);
    }

    abstract void hear(String message);
}
