#include "outline/surroundings.h"
#include "srcgen/compiled/java_generator.h"
#include "srcgen/program_nodes.h"

namespace {

// In the order in which they come to stand.
constexpr LibraryRow kPackages[] = {
    {"java.applet.*", " Applet AudioClip ", {}, true},
    {"java.awt.*",
     " BorderLayout Button Canvas CardLayout Checkbox CheckboxGroup CheckboxMenuItem Choice Color Component Container "
     "Dialog Dimension Event FileDialog FlowLayout Font Frame Graphics GridBagConstraints GridBagLayout GridLayout "
     "Image Insets Label LayoutManager MediaTracker Menu MenuBar MenuComponent MenuContainer MenuItem Panel Point "
     "Polygon Rectangle Scrollbar TextArea TextField TextComponent Toolkit Window ",
     {},
     true},
    {"java.awt.event.*",
     " ActionListener AdjustmentListener ComponentAdapter ComponentListener ContainerAdapter ContainerListener "
     "FocusAdapter FocusListener ItemListener KeyAdapter KeyListener MouseAdapter MouseListener MouseMotionAdapter "
     "MouseMotionListener TextListener WindowAdapter WindowListener ",
     {},
     true},
    {"java.awt.image.*",
     " CropImageFilter DirectColorModel FilteredImageSource ImageProducer IndexColorModel MemoryImageSource "
     "PixelGrabber RGBImageFilter ",
     {},
     true},
    {"java.io.*",
     " BufferedInputStream BufferedOutputStream BufferedReader BufferedWriter ByteArrayInputStream "
     "ByteArrayOutputStream CharArrayReader CharArrayWriter DataInput DataInputStream DataOutput DataOutputStream "
     "Externalizable File FileDescriptor FileInputStream FileReader FileWriter FilenameFilter FileOutputStream "
     "FilterInputStream FilterOutputStream FilterReader FilterWriter InputStream InputStreamReader "
     "LineNumberInputStream LineNumberReader OutputStream OutputStreamWriter PipedInputStream PipedOutputStream "
     "PipedReader PipedWriter PrintStream PrintWriter PushbackInputStream PushbackReader RandomAccessFile Reader "
     "SequenceInputStream Serializable StreamTokenizer StringBufferInputStream StringReader StringWriter Writer ",
     {},
     true},
    {"java.net.*",
     " DatagramPacket DatagramSocket InetAddress ServerSocket Socket URL URLConnection URLEncoder ",
     {},
     true},
    {"java.rmi.*", " Remote ", {}, true},
    {"java.sql.*", " DriverManager ", {}, true},
    {"javax.swing.*",
     " JApplet JButton JFrame JLabel JMenu JMenuBar JMenuItem JProgressBar JScrollPane JTextArea JTextField JTree "
     "TitledBorder ",
     {},
     true},
    {"java.util.*",
     " ArrayList Arrays BitSet Calendar Collections Date Dictionary Enumeration HashMap HashSet Hashtable Iterator "
     "LinkedList List Map Observable Observer Optional Queue Random Scanner Set Stack StringTokenizer TreeMap UUID "
     "Vector ",
     {},
     true,
     [](const Node* node) { return IsMapNode(node) || IsAggregationNode(node); }},
    {"java.util.Date", " Date ", {}, true, nullptr, "java.sql.*"},
    {"java.util.List", " List ", {}, true, nullptr, "java.awt.*"},
    {"java.util.zip.*",
     " CheckedInputStream CheckedOutputStream DeflaterOutputStream GZIPInputStream GZIPOutputStream "
     "InflaterInputStream ZipInputStream ZipOutputStream ",
     {},
     true},
};

}  // namespace

bool JavaGenerator::WriteIncludes(Document& document) const {
  return InsertLibraryNodes(document, "import", kPackages);
}
