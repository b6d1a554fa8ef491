#include <string>

// The steps are fixed; what each of them does is not.
class Report {
 public:
  virtual ~Report() = default;
  std::string Write() const { return Head() + Body() + Foot(); }

 protected:
  virtual std::string Head() const { return ""; }
  virtual std::string Body() const = 0;
  virtual std::string Foot() const { return "\n"; }
};
