// There is one of it, made when it is first asked for.
class Singleton {
 public:
  static Singleton& Instance() {
    static Singleton instance;
    return instance;
  }
  Singleton(const Singleton&) = delete;
  Singleton& operator=(const Singleton&) = delete;

 private:
  Singleton() = default;
};
