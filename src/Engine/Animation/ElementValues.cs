using System.Globalization;
using System.Xml.Linq;

namespace Engine;

/// <summary>Attributes of the animation files.</summary>
internal static class ElementValues
{
    public static string Require(this XElement element, string attribute) =>
        element.Attribute(attribute)?.Value ?? throw new FormatException($"'{element.Name}' has no '{attribute}'.");

    public static float Number(this XElement element, string attribute, float fallback) =>
        element.Attribute(attribute) is { } given ? float.Parse(given.Value, CultureInfo.InvariantCulture) : fallback;
}
