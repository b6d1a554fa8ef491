#include <memory>

class Document {
 public:
  virtual ~Document() = default;
  virtual void Open() = 0;
};

// Its subclasses decide which documents it works with.
class Application {
 public:
  virtual ~Application() = default;
  void New() {
    document_ = MakeDocument();
    document_->Open();
  }

 protected:
  virtual std::unique_ptr<Document> MakeDocument() = 0;

 private:
  std::unique_ptr<Document> document_;
};
