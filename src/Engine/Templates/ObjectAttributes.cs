using System.Xml.Linq;

namespace Engine;

/// <summary>The attributes of an "Object" or "Use": what the object is called, and its transform or rectangle.</summary>
internal static class ObjectAttributes
{
    private static readonly string[] RectAttributes = ["anchor", "size", "inset", "pivot", "maxWidth", "column"];

    private static readonly string[] OtherAttributes = ["name", "template", "tag", "active", "layer", "at", "angles", "scale"];

    public static void Read(SceneObject target, XElement element, AuthoredReading reading)
    {
        if (RectAttributes.Any(name => element.Attribute(name) != null))
            target.MakeRect();
        // The anchor also sets the pivot, the position and, where it fills the parent, the size, so it comes before their attributes.
        foreach (var attribute in element.Attributes().OrderBy(attribute => attribute.Name.LocalName != "anchor"))
            if (!TryRead(target, attribute.Name.LocalName, attribute.Value))
                reading.Fault(attribute, FaultOf(attribute));
    }

    private static string FaultOf(XAttribute attribute) =>
        RectAttributes.Concat(OtherAttributes).Contains(attribute.Name.LocalName)
            ? $"'{attribute.Value}' is no {attribute.Name} of an object."
            : $"An object has no attribute '{attribute.Name}'.";

    private static bool TryRead(SceneObject target, string name, string text)
    {
        switch (name)
        {
            case "name":
                target.Name = text;
                return true;
            case "template":
                return true;
            case "tag":
                target.Tag = text;
                return true;
            case "active":
                return Set<bool>(text, active => target.Active = active);
            case "layer":
                return SetLayer(target, AppHost.Current.Layers.IndexOf(text));
            case "at" when !target.HasRect:
                return Set<Vector3>(text, position => target.LocalPosition = position);
            case "angles":
                return Set<Vector3>(text, angles => target.LocalAngles = angles);
            case "scale":
                return Set<Vector3>(text, scale => target.LocalScale = scale);
            default:
                return target.HasRect && TryRead(target.Rect, name, text);
        }
    }

    private static bool TryRead(AnchoredRect rect, string name, string text) =>
        name switch
        {
            "anchor" => SetAnchor(rect, text),
            "at" => Set<Vector2>(text, position => rect.Position = position),
            "size" => Set<Vector2>(text, size => rect.SizeDelta = size),
            "pivot" => Set<Vector2>(text, pivot => rect.Pivot = pivot),
            "maxWidth" => Set<float>(text, width => rect.MaxWidth = width),
            "column" => Set<float>(text, width => rect.Column = width),
            "inset" => Set<Vector4>(text, inset => SetInset(rect, inset)),
            _ => false,
        };

    private static bool Set<T>(string text, Action<T> set)
    {
        if (AuthoredText.Read(typeof(T), text) is not T value)
            return false;
        set(value);
        return true;
    }

    /// <summary>Sets the layer, also of all objects below that were on the same one.</summary>
    private static bool SetLayer(SceneObject target, int layer)
    {
        if (layer < 0)
            return false;
        var before = target.Layer;
        foreach (var part in target.SelfAndBelow())
            if (part.Layer == before)
                part.Layer = layer;
        return true;
    }

    /// <summary>
    /// "fill", "center", a corner, a side, or a side with "-fill" along which the rectangle is as long as its parent; "center-fill" is a
    /// column in the middle, as high as its parent.
    /// </summary>
    private static bool SetAnchor(AnchoredRect rect, string text)
    {
        var words = text.Split('-');
        var x = 0.5f;
        var y = 0.5f;
        var fills = words[^1] == "fill";
        foreach (var word in fills ? words[..^1] : words)
            switch (word)
            {
                case "left":
                    x = 0;
                    break;
                case "right":
                    x = 1;
                    break;
                case "bottom":
                    y = 0;
                    break;
                case "top":
                    y = 1;
                    break;
                case "center" when text is "center" or "center-fill":
                    break;
                default:
                    return false;
            }
        var fillsWidth = fills && x == 0.5f && text != "center-fill";
        var fillsHeight = fills && y == 0.5f;
        if (fills && words.Length > 2)
            return false;
        rect.AnchorMin = new Vector2(fillsWidth ? 0 : x, fillsHeight ? 0 : y);
        rect.AnchorMax = new Vector2(fillsWidth ? 1 : x, fillsHeight ? 1 : y);
        rect.Pivot = new Vector2(x, y);
        rect.Position = Vector2.Zero;
        rect.SizeDelta = new Vector2(fillsWidth ? 0 : rect.SizeDelta.X, fillsHeight ? 0 : rect.SizeDelta.Y);
        return true;
    }

    /// <summary>Distances from the left, top, right and bottom edge of the parent, on the axes along which it is filled.</summary>
    private static void SetInset(AnchoredRect rect, Vector4 inset)
    {
        var min = rect.OffsetMin;
        var max = rect.OffsetMax;
        if (rect.AnchorMin.X != rect.AnchorMax.X)
        {
            min.X = inset.X;
            max.X = -inset.Z;
        }
        if (rect.AnchorMin.Y != rect.AnchorMax.Y)
        {
            min.Y = inset.W;
            max.Y = -inset.Y;
        }
        rect.OffsetMin = min;
        rect.OffsetMax = max;
    }
}
