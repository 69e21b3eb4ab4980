/*
 * Builds animation clips from XML, alone or on top of a clip from a model file. Read gathers the
 * tracks and events, and ReadTrack turns each track into a target, key times and one Vector4 for
 * each key. Sprite tracks take a path of their own, since their keys hold numbers that stand for
 * sprites. Mistakes in names and keys are thrown as faults that carry the line of the element.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Reads clips that are authored as XML. Keys are "time:value" or "time:value:ease", where a value has up to four numbers
/// separated by commas, or is a colour, "true" or "false", or a sprite. Keys are joined smoothly unless the track names a blend
/// or an ease.
/// </summary>
internal static class ClipFile
{
    /// <summary>
    /// TargetOf cuts this prefix off: "BlendShape.Smile" targets "Smile".
    /// </summary>
    private const string BlendShape = "BlendShape.";
    private const string Material = "Material.";

    private enum Blend
    {
        Smooth,
        Linear,
        Step,
    }

    /// <param name="path">The file's path, for messages; a clip without a name of its own is named after it.</param>
    /// <param name="find">Finds the clip of a model file to which this one adds tracks.</param>
    public static AnimationClip Read(XElement clip, string path, Func<string, AnimationClip?> find)
    {
        clip.Allow("name", "from", "frameRate", "length", "loop", "Track", "Event");
        // An empty clip stands in when there is no "from", so the code below needs no second case.
        // The "frameRate" attribute counts only then; otherwise the source's rate is kept.
        var source = clip.Attribute("from") is { } from
            ? find(from.Value) ?? throw from.Fault($"There is no clip '{from.Value}'.")
            : new AnimationClip("", [], frameRate: clip.Number("frameRate", 30));
        // The source's tracks and events come before the added ones. Its length is kept unless the
        // file gives one.
        return new AnimationClip(
            clip.Attribute("name")?.Value ?? NameOf(path),
            source.Tracks.Concat(TracksIn(clip, path)),
            clip.Number("length", source.Tracks.Length > 0 ? source.Length : 0),
            source.FrameRate,
            source.Events.Concat(clip.Elements("Event").Select(ReadEvent))
        )
        {
            Loop = clip.Read("loop", source.Loop),
        };
    }

    /// <summary>
    /// Tracks are read only as the result is enumerated, so their faults appear then and not at the
    /// call.
    /// </summary>
    public static IEnumerable<AnimationTrack> TracksIn(XElement clip, string path) => clip.Elements("Track").Select(track => ReadTrack(track, path));

    /// <summary>The last part of a path, without extensions: "Fish/Bass.glb#Swim" is "Swim".</summary>
    public static string NameOf(string path)
    {
        // Without a separator the index is -1, and adding 1 keeps the whole path. The next line
        // cuts at the first dot, so "Run.clip.xml" gives "Run".
        var name = path[(path.AsSpan().LastIndexOfAny('/', '#') + 1)..];
        return name.Contains('.') ? name[..name.IndexOf('.')] : name;
    }

    public static ClipEvent ReadEvent(XElement call)
    {
        call.Allow("at", "call", "value");
        return new ClipEvent(call.Number("at", 0), call.Require("call"), call.Read("value", ""));
    }

    private static AnimationTrack ReadTrack(XElement track, string path)
    {
        track.Allow("object", "member", "keys", "blend", "ease", "atlas");
        var target = TargetOf(track.Read("object", ""), track.Require("member"));
        // Splits at any white space, so a value cannot contain spaces: "0:1,2 0.5:3,4:InSine"
        // gives the parts "0", "1,2" and "0.5", "3,4", "InSine".
        var keys = track.Require("keys").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Select(key => key.Split(':')).ToArray();
        if (keys.Length == 0 || keys.Any(key => key.Length is not (2 or 3)))
            throw track.Fault("Keys are 'time:value' or 'time:value:ease', separated by spaces.");
        var times = TimesOf(track, keys);
        var source = new SourceLocation(path, track.Line());
        if (target.Kind == TrackKind.Sprite)
        {
            // ToArray matters: each key draws a new number, and the result is used twice below. A
            // lazy query would draw again, and the values would not match the dictionary.
            var sprites = keys.Select(key => (Number: AppHost.Current.Animation.NextSpriteNumber(), Sprite: SpriteOf(track, key[1]))).ToArray();
            // Steps, because a number between two sprite numbers stands for no sprite of this
            // track.
            return new(target, times, [.. sprites.Select(key => new Vector4(key.Number, 0, 0, 0))], KeyInterpolation.Step)
            {
                Source = source,
                Sprites = sprites.ToDictionary(),
            };
        }

        Vector4[] values = [.. keys.Select(key => Value(track, key[1]))];
        var isEased = track.Attribute("ease") != null || keys.Any(key => key.Length == 3);
        // Only the first key decides whether the track is a switch. An eased track that begins
        // with "true" defaults to Step, so it must name the blend Linear to pass the check below.
        var defaultBlend =
            keys[0][1] is "true" or "false" ? Blend.Step
            : isEased ? Blend.Linear
            : Blend.Smooth;
        var blend = track.Read("blend", defaultBlend);
        if (isEased && blend != Blend.Linear)
            throw track.Fault($"The blend {blend} cannot have eases.");
        var ease = track.Read("ease", Ease.Linear);
        // Only the cubic form needs tangents, which are computed from all keys together.
        var (keyValues, keyBlend) = blend switch
        {
            Blend.Smooth => (AnimationTrack.WithTangents(times, values), KeyInterpolation.Cubic),
            Blend.Linear => (values, KeyInterpolation.Linear),
            _ => (values, KeyInterpolation.Step),
        };
        // Eases has one entry for each key: with ease="InSine", the keys "0:0 1:5:Linear" give
        // InSine, Linear. It is null when nothing is eased.
        return new AnimationTrack(target, times, keyValues, keyBlend, inDegrees: true)
        {
            Source = source,
            Eases = isEased ? [.. keys.Select(key => key.Length == 3 ? track.Parse<Ease>(key[2]) : ease)] : null,
        };
    }

    private static KeyTimes TimesOf(XElement track, string[][] keys)
    {
        try
        {
            return new KeyTimes([.. keys.Select(key => track.Parse<float>(key[0]))]);
        }
        catch (ArgumentException error)
        {
            // The ArgumentException knows nothing of the file, so its message is thrown again with
            // the track's line.
            throw track.Fault(error.Message);
        }
    }

    /// <summary>
    /// Any name that fits no earlier case becomes a Member track and is not checked here. Sprite
    /// targets keep the full name, which tells the two components apart.
    /// </summary>
    private static TrackTarget TargetOf(string name, string member) =>
        member switch
        {
            "Position" => new(name, TrackKind.Position),
            "Angles" => new(name, TrackKind.Rotation),
            "Scale" => new(name, TrackKind.Scale),
            "Image.Sprite" or "SpriteRenderer.Sprite" => new(name, TrackKind.Sprite, member),
            _ when member.StartsWith(BlendShape, StringComparison.Ordinal) => new(name, TrackKind.BlendShape, member[BlendShape.Length..]),
            _ when member.StartsWith(Material, StringComparison.Ordinal) => new(name, TrackKind.Material, member[Material.Length..]),
            _ => new(name, TrackKind.Member, member),
        };

    /// <summary>
    /// With an atlas the name is looked up inside it; without one it is the path of an asset.
    /// </summary>
    private static Sprite SpriteOf(XElement track, string name) =>
        track.Attribute("atlas") is { } atlas
            ? atlas.Asset<SpriteAtlas>(atlas.Value).Find(name) ?? throw track.Fault($"There is no sprite '{name}' in '{atlas.Value}'.")
            : track.Asset<Sprite>(name);

    private static Vector4 Value(XElement track, string text)
    {
        if (text is "true" or "false")
            return new Vector4(text == "true" ? 1 : 0, 0, 0, 0);
        // Text with '#' that is no colour falls through to the numbers.
        if (text.StartsWith('#') && Color.TryParse(text, out var color))
            return new Vector4(color.R, color.G, color.B, color.A);
        // One number more than there are commas is expected: "1,2,3" asks for three. Three zeros
        // are then appended because Vector4 needs at least four numbers and takes the first four,
        // here 1, 2, 3, 0.
        var numbers = AuthoredText.Numbers(text.Replace(',', ' '), text.Count(',') + 1);
        return numbers is { Length: <= 4 } ? new Vector4([.. numbers, 0, 0, 0]) : throw track.Fault($"'{text}' is not a valid value for a key.");
    }
}
