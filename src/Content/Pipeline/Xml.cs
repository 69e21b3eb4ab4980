using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>Writes XML that people can read, the same on every system.</summary>
internal static class Xml
{
    private static readonly XmlWriterSettings Format = new()
    {
        OmitXmlDeclaration = true,
        Indent = true,
        NewLineChars = "\n",
        Encoding = new UTF8Encoding(false),
    };

    public static string Text(XElement element)
    {
        var text = new StringBuilder();
        using (var writer = XmlWriter.Create(text, Format))
            element.Save(writer);
        return text.Append('\n').ToString();
    }
}
