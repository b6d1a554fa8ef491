#include "outline/surroundings.h"
#include "srcgen/compiled/java_generator.h"
#include "srcgen/program_nodes.h"

namespace {

// In the order in which they come to stand.
constexpr LibraryRow kPackages[] = {
    {"java.applet.*", " Applet AudioClip "},
    {"java.awt.*",
     " BorderLayout Button Canvas CardLayout Checkbox CheckboxGroup CheckboxMenuItem Choice Color Component Container "
     "Dialog Dimension Event FileDialog FlowLayout Font Frame Graphics GridBagConstraints GridBagLayout GridLayout "
     "Image Insets Label LayoutManager MediaTracker Menu MenuBar MenuComponent MenuContainer MenuItem Panel Point "
     "Polygon Rectangle Scrollbar TextArea TextField TextComponent Toolkit Window "},
    {"java.awt.event.*",
     " ActionListener AdjustmentListener ComponentAdapter ComponentListener ContainerAdapter ContainerListener "
     "FocusAdapter FocusListener ItemListener KeyAdapter KeyListener MouseAdapter MouseListener MouseMotionAdapter "
     "MouseMotionListener TextListener WindowAdapter WindowListener "},
    {"java.awt.image.*",
     " CropImageFilter DirectColorModel FilteredImageSource ImageProducer IndexColorModel MemoryImageSource "
     "PixelGrabber RGBImageFilter "},
    {"java.io.*",
     " BufferedInputStream BufferedOutputStream BufferedReader BufferedWriter ByteArrayInputStream "
     "ByteArrayOutputStream CharArrayReader CharArrayWriter DataInput DataInputStream DataOutput DataOutputStream "
     "Externalizable File FileDescriptor FileInputStream FileReader FileWriter FilenameFilter FileOutputStream "
     "FilterInputStream FilterOutputStream FilterReader FilterWriter InputStream InputStreamReader "
     "LineNumberInputStream LineNumberReader OutputStream OutputStreamWriter PipedInputStream PipedOutputStream "
     "PipedReader PipedWriter PrintStream PrintWriter PushbackInputStream PushbackReader RandomAccessFile Reader "
     "SequenceInputStream Serializable StreamTokenizer StringBufferInputStream StringReader StringWriter Writer "},
    {"java.net.*", " DatagramPacket DatagramSocket InetAddress ServerSocket Socket URL URLConnection URLEncoder "},
    {"java.rmi.*", " Remote "},
    {"java.sql.*", " DriverManager "},
    {"javax.swing.*",
     " JApplet JButton JFrame JLabel JMenu JMenuBar JMenuItem JProgressBar JScrollPane JTextArea JTextField JTree "
     "TitledBorder "},
    {"java.util.*",
     " ArrayList Arrays BitSet Calendar Collections Date Dictionary Enumeration HashMap HashSet Hashtable Iterator "
     "LinkedList List Map Observable Observer Optional Queue Random Scanner Set Stack StringTokenizer TreeMap UUID "
     "Vector ",
     [](const Node* node) { return IsMapNode(node) || IsAggregationNode(node); }},
    {"java.util.Date", " Date ", nullptr, "java.sql.*"},
    {"java.util.List", " List ", nullptr, "java.awt.*"},
    {"java.util.zip.*",
     " CheckedInputStream CheckedOutputStream DeflaterOutputStream GZIPInputStream GZIPOutputStream "
     "InflaterInputStream ZipInputStream ZipOutputStream "},
};

}  // namespace

bool JavaGenerator::WriteIncludes(Document& document) const {
  return InsertLibraryNodes(document, "import", kPackages);
}
