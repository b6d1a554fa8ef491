interface Picture {
    void show();
}

class LoadedPicture implements Picture {
    private final String file;

    LoadedPicture(String file) {
        this.file = file;
    }

    public void show() {
        System.out.println(file);
    }
}

// Loads the picture when it is shown for the first time.
class LazyPicture implements Picture {
    private final String file;
    private LoadedPicture picture;

    LazyPicture(String file) {
        this.file = file;
    }

    public void show() {
        if (picture == null) picture = new LoadedPicture(file);
        picture.show();
    }
}
