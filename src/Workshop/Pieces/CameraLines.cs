using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Tesmira.Workshop;

/// <summary>Writes the lines that place a camera in a cut scene, formatted as in their file.</summary>
internal static class CameraLines
{
    /// <summary>A camera that is moved so near to one of its keys changes that key. Two so near to each other would make it jerk.</summary>
    private const double SecondsToKey = 0.25;

    /// <summary>Longer elements have a line for each attribute.</summary>
    private const int MaxLineLength = 150;

    private static readonly string Project = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../.."));

    /// <summary>The file of a timeline, relative to the project's folder.</summary>
    public static string FileOf(string timeline)
    {
        var files = Directory.EnumerateFiles(Path.Combine(Project, "content"), $"{timeline}.timeline.xml", SearchOption.AllDirectories);
        return Path.GetRelativePath(Project, files.First());
    }

    public static bool HasCamera(string file) => XElement.Load(Path.Combine(Project, file)).Element("CameraTrack") != null;

    /// <summary>The track that moves the camera, with another key at this time, or the object itself if none moves it.</summary>
    /// <param name="position">Null to keep the position.</param>
    /// <param name="angles">Null to keep the angles.</param>
    public static (string File, string Lines) Make(string timeline, string camera, double time, Vector3? position, Vector3? angles)
    {
        var tracks = XElement.Load(Path.Combine(Project, timeline)).Elements("ClipTrack");
        if (tracks.FirstOrDefault(track => track.Attribute("object")?.Value == camera) is not { } track)
            return MakeObject(timeline, camera, position, angles);
        SetKey(track, "Position", time, position);
        SetKey(track, "Angles", time, angles);
        return (timeline, Format(track));
    }

    /// <summary>Writes a number as files do, whatever the user's language, and never "-0".</summary>
    public static string Write(double number) => (Math.Round(number, 2) + 0.0).ToString(CultureInfo.InvariantCulture);

    /// <summary>The camera's line in its template, which stands beside the timeline.</summary>
    private static (string File, string Lines) MakeObject(string timeline, string camera, Vector3? position, Vector3? angles)
    {
        var templates = Directory.EnumerateFiles(Path.GetDirectoryName(Path.Combine(Project, timeline))!, "*.prefab.xml");
        var (file, found) = templates
            .SelectMany(file => XElement.Load(file).Descendants("Object").Select(element => (file, element)))
            .First(pair => pair.element.Attribute("name")?.Value == camera);
        if (position is { } at)
            found.SetAttributeValue("at", Write(at, ' '));
        if (angles is { } turned)
            found.SetAttributeValue("angles", Write(turned, ' '));
        return (Path.GetRelativePath(Project, file), new XElement(found.Name, found.Attributes()).ToString().Replace(" />", ">"));
    }

    private static void SetKey(XElement track, string member, double time, Vector3? value)
    {
        if (
            value == null
            || track.Descendants("Track").FirstOrDefault(keyed => keyed.Attribute("member")?.Value == member)?.Attribute("keys") is not { } keys
        )
            return;
        // Each is a time, a value, and maybe an ease.
        var all = keys.Value.Split(' ').Select(static key => key.Split(':')).ToList();
        var nearest = all.MinBy(key => Math.Abs(TimeOf(key) - time))!;
        if (Math.Abs(TimeOf(nearest) - time) < SecondsToKey)
            nearest[1] = Write(value.Value, ',');
        else
            all.Add([Write(time), Write(value.Value, ',')]);
        keys.Value = string.Join(' ', all.OrderBy(TimeOf).Select(static key => string.Join(':', key)));
    }

    private static double TimeOf(string[] key) => double.Parse(key[0], CultureInfo.InvariantCulture);

    /// <summary>Indents all lines but the first, which is pasted where the old element began.</summary>
    private static string Format(XElement element)
    {
        var indent = new string(' ', 2 * element.Ancestors().Count());
        return string.Join('\n', element.ToString().ReplaceLineEndings("\n").Split('\n').Select(line => Wrap(indent + line))).TrimStart();
    }

    private static string Wrap(string line)
    {
        if (line.Length <= MaxLineLength)
            return line;
        var start = "\n" + new string(' ', line.Length - line.TrimStart().Length);
        return Regex.Replace(Regex.Replace(line, " (?=\\w+=\")", start + "  "), " ?(/?>)$", start + "$1");
    }

    private static string Write(Vector3 value, char separator) => string.Join(separator, Write(value.X), Write(value.Y), Write(value.Z));
}
