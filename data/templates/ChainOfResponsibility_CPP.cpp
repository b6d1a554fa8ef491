#include <string>

// Takes a request, or hands it on to the next one.
class Handler {
 public:
  explicit Handler(Handler* next = nullptr) : next_(next) {}
  virtual ~Handler() = default;
  bool Handle(const std::string& request) { return Takes(request) || (next_ && next_->Handle(request)); }

 protected:
  virtual bool Takes(const std::string& request) = 0;

 private:
  Handler* next_;
};

class HelpHandler : public Handler {
 public:
  using Handler::Handler;

 protected:
  bool Takes(const std::string& request) override { return request == "help"; }
};
