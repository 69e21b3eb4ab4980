using System.Globalization;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Reads clips that are authored as XML. Keys are "time:value", where a value has up to four numbers apart by commas, or is
/// a colour, or "true" or "false". They are joined smoothly unless the track says "Linear" or "Step".
/// </summary>
internal static class ClipFile
{
    private const string BlendShape = "BlendShape.";

    /// <param name="find">Gives the clip of a model file that this one adds to.</param>
    public static AnimationClip Read(XElement clip, string name, Func<string, AnimationClip?> find)
    {
        var source = clip.Attribute("from") is { } from
            ? find(from.Value) ?? throw new FormatException($"There is no clip '{from.Value}'.")
            : new AnimationClip("", [], frameRate: clip.Number("frameRate", 30));
        var events = clip.Elements("Event")
            .Select(call => new ClipEvent(call.Number("at", 0), call.Require("call"), call.Attribute("value")?.Value ?? ""));
        return new AnimationClip(
            clip.Attribute("name")?.Value ?? name,
            source.Tracks.Concat(clip.Elements("Track").Select(ReadTrack)),
            clip.Number("length", source.Tracks.Length > 0 ? source.Length : 0),
            source.FrameRate,
            source.Events.Concat(events)
        )
        {
            Loop = clip.Attribute("loop") is { } loop ? loop.Value == "true" : source.Loop,
        };
    }

    /// <summary>The last part of a path, without extensions: "Fish/Bass.glb#Swim" is "Swim".</summary>
    public static string NameOf(string path)
    {
        var name = path[(path.AsSpan().LastIndexOfAny('/', '#') + 1)..];
        return name.Contains('.') ? name[..name.IndexOf('.')] : name;
    }

    private static AnimationTrack ReadTrack(XElement track)
    {
        var target = TargetOf(track.Attribute("object")?.Value ?? "", track.Require("member"));
        var texts = track.Require("keys").Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(key => key.Split(':', 2)).ToArray();
        var times = new KeyTimes([.. texts.Select(key => float.Parse(key[0], CultureInfo.InvariantCulture))]);
        Vector4[] values = [.. texts.Select(key => Value(key[^1], target.Kind))];
        var blend = track.Attribute("blend")?.Value;
        if (blend == null && texts[0][^1] is not ("true" or "false"))
            return AnimationTrack.Smooth(target, times, values);
        return new AnimationTrack(target, times, values, blend == nameof(KeyBlend.Linear) ? KeyBlend.Linear : KeyBlend.Step);
    }

    private static TrackTarget TargetOf(string name, string member) =>
        member switch
        {
            "Position" => new TrackTarget(name, TrackKind.Position),
            "Angles" => new TrackTarget(name, TrackKind.Rotation),
            "Scale" => new TrackTarget(name, TrackKind.Scale),
            _ when member.StartsWith(BlendShape, StringComparison.Ordinal) => new TrackTarget(
                name,
                TrackKind.BlendShape,
                member[BlendShape.Length..]
            ),
            _ => new TrackTarget(name, TrackKind.Member, member),
        };

    private static Vector4 Value(string text, TrackKind kind)
    {
        if (text is "true" or "false")
            return new Vector4(text == "true" ? 1 : 0, 0, 0, 0);
        if (text[0] == '#' && Color.TryParse(text, out var color))
            return new Vector4(color.R, color.G, color.B, color.A);
        Span<float> numbers = stackalloc float[4];
        var count = 0;
        foreach (var number in text.AsSpan().Split(','))
            numbers[count++] = float.Parse(text.AsSpan(number), CultureInfo.InvariantCulture);
        return kind == TrackKind.Rotation ? Rotations.FromAngles(numbers[0], numbers[1], numbers[2]).AsVector4() : new Vector4(numbers);
    }
}
