using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>The colours of all things, by name. Nothing else gives a model its colours, so that hundreds of models match.</summary>
internal sealed class Palette(ProjectFolder project)
{
    public const string Table = "content/palette.csv";

    private readonly Dictionary<string, string> _colors = project.Has(Table)
        ? CsvRows.Read(Path.Combine(project.Root, Table)).ToDictionary(row => row["name"], row => row["color"])
        : [];

    /// <summary>The colour as "#rrggbb"; an unknown name is a fault at the XML node that uses it.</summary>
    public string Hex(string name, XObject node) =>
        _colors.GetValueOrDefault(name) ?? throw Xml.Fault(node, $"There is no colour \"{name}\" in {Table}.");

    public string? Find(string name) => _colors.GetValueOrDefault(name);

    public Vector3 Color(string name, XObject node)
    {
        var rgb = int.Parse(Hex(name, node).AsSpan(1), NumberStyles.HexNumber);
        return new Vector3(rgb >> 16, (rgb >> 8) & 255, rgb & 255) / 255;
    }

    /// <summary>The colours that a source names, so that a new or changed colour only remakes the sources that use it.</summary>
    public string UsedIn(string text) => string.Join(' ', _colors.Where(color => text.Contains(color.Key)));
}
