#include <memory>
#include <vector>

class Item {
 public:
  virtual ~Item() = default;
  virtual int Size() const = 0;
};

class File : public Item {
 public:
  explicit File(int size) : size_(size) {}
  int Size() const override { return size_; }

 private:
  int size_;
};

// Used like a single item, and holds many.
class Folder : public Item {
 public:
  void Add(std::unique_ptr<Item> item) { items_.push_back(std::move(item)); }
  int Size() const override {
    int size = 0;
    for (const auto& item : items_) size += item->Size();
    return size;
  }

 private:
  std::vector<std::unique_ptr<Item>> items_;
};
