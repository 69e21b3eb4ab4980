using System.Xml;
using System.Xml.Linq;

namespace Engine;

/// <summary>Attributes of the animation files. An error in one is thrown with its line.</summary>
internal static class ElementValues
{
    public static string Require(this XElement element, string attribute) =>
        element.Attribute(attribute)?.Value ?? throw element.Fault($"'{element.Name}' has no '{attribute}'.");

    public static float Number(this XElement element, string attribute, float fallback) => element.Read(attribute, fallback);

    public static T Read<T>(this XElement element, string attribute, T fallback) =>
        element.Attribute(attribute) is { } given ? given.Parse<T>(given.Value) : fallback;

    public static T Parse<T>(this XObject node, string text)
    {
        var type = Nullable.GetUnderlyingType(typeof(T)) ?? typeof(T);
        return AuthoredText.Read(type, text) is T value
            ? value
            : throw node.Fault(type.IsEnum ? $"'{text}' is none of {string.Join(", ", Enum.GetNames(type))}." : $"'{text}' is no {type.Name}.");
    }

    /// <summary>The asset at the path, looked for around the file that is being read.</summary>
    public static T Asset<T>(this XObject node, string path)
        where T : EngineObject => App.Assets.Around.Find(path, typeof(T)) as T ?? throw node.Fault($"There is no {typeof(T).Name} at '{path}'.");

    /// <summary>Refuses attributes and inner elements of other names, so that a typing error does not go unnoticed.</summary>
    public static void Allow(this XElement element, params ReadOnlySpan<string> names)
    {
        foreach (var attribute in element.Attributes())
            if (!names.Contains(attribute.Name.LocalName))
                throw attribute.Fault($"{element.Name} has no '{attribute.Name}'.");
        foreach (var inner in element.Elements())
            if (!names.Contains(inner.Name.LocalName))
                throw inner.Fault($"{element.Name} has no '{inner.Name}'.");
    }

    public static int Line(this XObject node) => ((IXmlLineInfo)node).LineNumber;

    public static AuthoringException Fault(this XObject node, string message) => new(node.Line(), message);
}
