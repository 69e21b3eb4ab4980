using Tesmira.Avatars;

namespace Tesmira.Content;

/// <summary>An item and how it is coloured: "Ha0003:6" takes a colour by its number, "Ha0003:#b9a8f0#5a45a8#efe6ff" mixes one.</summary>
internal sealed record WornItem(string Code, SelectColor Color)
{
    public static WornItem Read(string text)
    {
        var parts = text.Split(':');
        var color = parts.Length > 1 ? parts[1] : "1";
        return color.StartsWith('#')
            ? new WornItem(parts[0], new SelectColor("", "0001", "", "", "").CopyWithCombinedHexColors(color))
            : new WornItem(parts[0], new SelectColor("", color.PadLeft(4, '0'), "", "", ""));
    }
}
