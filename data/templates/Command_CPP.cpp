#include <memory>
#include <string>
#include <vector>

class Command {
 public:
  virtual ~Command() = default;
  virtual void Run() = 0;
  virtual void Undo() = 0;
};

class Append : public Command {
 public:
  Append(std::string& text, std::string word) : text_(text), word_(std::move(word)) {}
  void Run() override { text_ += word_; }
  void Undo() override { text_.resize(text_.size() - word_.size()); }

 private:
  std::string& text_;
  std::string word_;
};

class History {
 public:
  void Run(std::unique_ptr<Command> command) {
    command->Run();
    done_.push_back(std::move(command));
  }
  void Undo() {
    if (done_.empty()) return;
    done_.back()->Undo();
    done_.pop_back();
  }

 private:
  std::vector<std::unique_ptr<Command>> done_;
};
