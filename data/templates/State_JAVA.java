// What the door does depends on the state that it is in.
interface DoorState {
    DoorState push();
}

class Open implements DoorState {
    public DoorState push() {
        return new Closed();
    }
}

class Closed implements DoorState {
    public DoorState push() {
        return new Open();
    }
}

class Door {
    private DoorState state = new Closed();

    void push() {
        state = state.push();
    }
}
