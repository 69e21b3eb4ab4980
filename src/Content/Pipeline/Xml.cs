using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>Reads authored XML, and writes XML that people can read, the same on every system.</summary>
internal static class Xml
{
    private static readonly XmlWriterSettings Format = new()
    {
        OmitXmlDeclaration = true,
        Indent = true,
        NewLineChars = "\n",
        Encoding = new UTF8Encoding(false),
    };

    /// <summary>The root element of a source file, whose path starts at the project's root. Every node in it knows its file and line.</summary>
    public static XElement Read(ProjectFolder project, string source)
    {
        try
        {
            var root = XDocument.Parse(project.Text(source), LoadOptions.SetLineInfo).Root!;
            root.Document!.AddAnnotation(source);
            return root;
        }
        catch (XmlException error)
        {
            throw ContentException.At(source, error.LineNumber, error.Message);
        }
    }

    public static string SourceOf(XObject node) => node.Document!.Annotation<string>()!;

    public static ContentException Fault(XObject node, string message) =>
        ContentException.At(SourceOf(node), ((IXmlLineInfo)node).LineNumber, message);

    public static XElement Element(string name, params IEnumerable<(string Name, object Value)> attributes) =>
        new(name, attributes.Select(attribute => new XAttribute(attribute.Name, attribute.Value)));

    public static string Text(XElement element)
    {
        var text = new StringBuilder();
        using (var writer = XmlWriter.Create(text, Format))
            element.Save(writer);
        return text.Append('\n').ToString();
    }
}
