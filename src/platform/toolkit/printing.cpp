#include "platform/printing.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFontComboBox>
#include <QFontMetricsF>
#include <QFormLayout>
#include <QLineEdit>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QSpinBox>

#include "base/text.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/toolkit/native.h"

namespace {

// The page of the dialog that holds our own settings. Each row reads the settings and writes them back.
class SettingsPage : public QWidget {
 public:
  explicit SettingsPage(PrintSettings& settings) : columns_(new QHBoxLayout(this)) {
    setWindowTitle(DrawnWords(Say("ﾃｷｽﾄ", "Text")));
    BeginColumn();
    AddText(Say("ﾍｯﾀﾞ", "Header"), settings.header, settings.headerAlign);
    AddText(Say("ﾌｯﾀ", "Footer"), settings.footer, settings.footerAlign);
    AddNumber(Say("本文との間隔 (mm)", "From the text (mm)"), settings.marginLine, 0, 50);
    AddFont(Say("文字", "Font"), settings.fontName);
    AddNumber(Say("文字の大きさ", "Font size"), settings.fontSize, 4, 72);
    AddBox(Say("行番号", "Line numbers"), settings.lineNumbers);
    AddNumber(Say("最初の行番号", "First line number"), settings.firstLineNumber, 0, 999999);
    AddBox(Say("行の範囲を指定", "Only these lines"), settings.limitsLines);
    AddNumber(Say("最初の行", "First line"), settings.startLine, 0, 9999999);
    AddNumber(Say("最後の行", "Last line"), settings.lastLine, 0, 9999999);
    BeginColumn();
    AddNumber(Say("左余白 (mm)", "Left margin (mm)"), settings.marginLeft, 0, 100);
    AddNumber(Say("右余白 (mm)", "Right margin (mm)"), settings.marginRight, 0, 100);
    AddNumber(Say("上余白 (mm)", "Top margin (mm)"), settings.marginTop, 0, 100);
    AddNumber(Say("下余白 (mm)", "Bottom margin (mm)"), settings.marginBottom, 0, 100);
    AddNumber(Say("段数", "Columns"), settings.columns, 1, 6);
    AddNumber(Say("段の間隔 (mm)", "Between columns (mm)"), settings.columnSpace, 0, 50);
    auto* sides = MakeChoice({Say("全て", "All"), Say("奇数", "Odd ones"), Say("偶数", "Even ones")},
                             static_cast<int>(settings.sides));
    layout_->addRow(DrawnWords(Say("ﾍﾟｰｼﾞ", "Pages")), sides);
    takes_.push_back([sides, &settings] { settings.sides = static_cast<PrintSides>(sides->currentIndex()); });
  }
  void Take() {
    for (const auto& take : takes_) take();
  }

 private:
  void BeginColumn() {
    layout_ = new QFormLayout;
    columns_->addLayout(layout_);
  }
  void AddNumber(const std::string& label, int& value, int least, int most) {
    auto* box = new QSpinBox;
    box->setRange(least, most);
    box->setValue(value);
    layout_->addRow(DrawnWords(label), box);
    takes_.push_back([box, &value] { value = box->value(); });
  }
  void AddBox(const std::string& label, bool& value) {
    auto* box = new QCheckBox(DrawnWords(label));
    box->setChecked(value);
    layout_->addRow(box);
    takes_.push_back([box, &value] { value = box->isChecked(); });
  }
  void AddFont(const std::string& label, std::string& name) {
    auto* box = new QFontComboBox;
    box->setEditText(ToQt(name));  // it may be one that only another machine has
    layout_->addRow(DrawnWords(label), box);
    takes_.push_back([box, &name] { name = FromQt(box->currentText()); });
  }
  static QComboBox* MakeChoice(std::initializer_list<std::string> choices, int chosen) {
    auto* box = new QComboBox;
    for (const std::string& each : choices) box->addItem(DrawnWords(each));
    box->setCurrentIndex(chosen);
    return box;
  }
  void AddText(const std::string& label, std::string& value, PrintAlign& align) {
    auto* line = new QLineEdit(ToQt(value));
    auto* place = MakeChoice({Say("なし", "None"), Say("左", "Left"), Say("中央", "Centre"), Say("右", "Right")},
                             static_cast<int>(align));
    auto* row = new QHBoxLayout;
    row->addWidget(line);
    row->addWidget(place);
    layout_->addRow(DrawnWords(label), row);
    takes_.push_back([=, &value, &align] {
      value = FromQt(line->text());
      align = static_cast<PrintAlign>(place->currentIndex());
    });
  }

  QHBoxLayout* columns_;
  QFormLayout* layout_ = nullptr;  // of the column that is being filled
  std::vector<std::function<void()>> takes_;
};

bool ChoosePrinter(QPrinter& printer, PrintSettings& settings) {
  if (Script().on) {
    const auto file = AnswerOfScript(Say("印刷", "Print"));
    if (!file || !file->ends_with(".pdf")) return false;
    printer.setOutputFileName(ToQt(*file));
    return true;
  }
  QPrintDialog dialog(&printer, MainWidget());
  auto* page = new SettingsPage(settings);
  dialog.setOptionTabs({page});
  dialog.setOption(QAbstractPrintDialog::PrintPageRange);
  if (settings.limitsPages) {
    dialog.setPrintRange(QAbstractPrintDialog::PageRange);
    dialog.setFromTo(std::max(settings.startPage, 1), std::min(settings.lastPage, 9999));
  }
  if (dialog.exec() != QDialog::Accepted) return false;
  page->Take();
  settings.limitsPages = dialog.printRange() == QAbstractPrintDialog::PageRange;
  if (settings.limitsPages) settings.startPage = dialog.fromPage(), settings.lastPage = dialog.toPage();
  return true;
}

Qt::Alignment AlignmentOf(PrintAlign align) {
  return align == PrintAlign::Left ? Qt::AlignLeft : align == PrintAlign::Right ? Qt::AlignRight : Qt::AlignHCenter;
}

}  // namespace

bool PrintPages(PrintSettings& settings,
                const std::function<std::vector<PrintedPage>(const PrintSettings&, const PrintArea&)>& makePages) {
  StartToolkit();
  PrintSettings chosen = settings;
  QPrinter printer(QPrinter::HighResolution);
  if (!ChoosePrinter(printer, chosen)) return false;
  printer.setFullPage(true);  // the margins are ours
  QPainter painter;
  if (!painter.begin(&printer)) {
    ShowMessageLang("印刷できませんでした", "can't print");
    return false;
  }

  const double millimetre = printer.logicalDpiX() / 25.4;
  QFont font = TextFont(chosen.fontName, chosen.fontSize);
  font.setPointSize(std::max(chosen.fontSize, 1));  // also when another font stands in for it
  painter.setFont(font);
  const QFontMetricsF metrics(font, &printer);
  const double line = metrics.lineSpacing();
  const QRectF paper = printer.paperRect(QPrinter::DevicePixel);
  const QRectF text = paper.adjusted(chosen.marginLeft * millimetre, chosen.marginTop * millimetre,
                                     -chosen.marginRight * millimetre, -chosen.marginBottom * millimetre);
  const double space = chosen.columnSpace * millimetre;
  const double column = (text.width() + space) / std::max(chosen.columns, 1) - space;
  const PrintArea area{
      .linesPerColumn = static_cast<size_t>(std::max(1.0, text.height() / line)),
      .columnWidth = static_cast<int>(column),
      .textWidth = [&](std::string_view each) { return static_cast<int>(metrics.horizontalAdvance(ToQt(each))); }};

  const double border = line + chosen.marginLine * millimetre;
  bool isFirst = true;
  const std::vector<PrintedPage> pages = makePages(chosen, area);
  double indent = 0;
  for (const PrintedPage& page : pages) {
    for (const std::vector<PrintedLine>& lines : page.columns) {
      for (const PrintedLine& each : lines) {
        if (!each.number.empty()) indent = metrics.horizontalAdvance(ToQt(Repeat("0", each.number.size()) + "  "));
      }
    }
  }
  for (const PrintedPage& page : pages) {
    if (!isFirst) printer.newPage();
    isFirst = false;
    const auto drawBorder = [&](const std::string& words, PrintAlign align, double top) {
      if (align != PrintAlign::None)
        painter.drawText(QRectF(text.left(), top, text.width(), line), AlignmentOf(align), ToQt(words));
    };
    drawBorder(chosen.header, chosen.headerAlign, text.top() - border);
    drawBorder(chosen.footer, chosen.footerAlign, text.bottom() + border - line);
    double left = text.left();
    for (const std::vector<PrintedLine>& lines : page.columns) {
      double top = text.top() + metrics.ascent();
      for (const PrintedLine& each : lines) {
        painter.drawText(QPointF(left, top), ToQt(each.number));
        painter.drawText(QPointF(left + indent, top), ToQt(each.text));
        top += line;
      }
      left += column + space;
    }
  }
  settings = chosen;
  return painter.end();
}
