using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>
/// An authored movement. Turns are degrees around the character's own axes, as seen in the T-pose: nodding forwards, turning
/// to its left, raising its left side. Moves are centimetres to its left, up and forwards. "*" in a bone's name stands for both sides.
/// </summary>
internal sealed class Motion
{
    private readonly Dictionary<string, List<MotionTrack>> _turns = [];
    private readonly Dictionary<string, List<MotionTrack>> _moves = [];

    private Motion(float length, bool loop)
    {
        Length = length;
        Loops = loop;
    }

    public float Length { get; }
    public bool Loops { get; }

    /// <summary>Keyframes per second in its clip; quick motions need more.</summary>
    public int Rate { get; private set; }

    /// <summary>The <see cref="ApplyTrackingMode"/> that goes on while it plays, if not that of its layer.</summary>
    public string? Follows { get; private set; }

    /// <summary>The targets that hands reach for; they override the turns of the arms.</summary>
    public List<Reach> Reaches { get; } = [];

    /// <summary>Bones that turn or have a fixed turn.</summary>
    public IEnumerable<string> Turned => _turns.Keys;

    /// <summary>Reads a motion and, below it, the one on which it is built.</summary>
    public static Motion Read(string folder, string name, bool mirrored = false)
    {
        var file = Path.Combine(folder, name + ".xml");
        if (!File.Exists(file))
            throw new ContentException($"There is no motion {name}.");
        var root = XElement.Load(file);
        var motion = new Motion(
            float.Parse(root.Attribute("length")?.Value ?? "1", CultureInfo.InvariantCulture),
            root.Attribute("loop")?.Value == "true"
        );
        motion.Rate = (int?)root.Attribute("rate") ?? 10;
        motion.Follows = root.Attribute("follows")?.Value;
        motion.Add(folder, root, mirrored);
        return motion;
    }

    public bool IsStill(string bone) =>
        !Reaches.Exists(reach => reach.Opens(bone))
        && !_turns.GetValueOrDefault(bone, []).Concat(_moves.GetValueOrDefault(bone, [])).Any(track => track.Moves);

    /// <summary>How a bone is turned around the character's axes.</summary>
    public Matrix4x4 TurnOf(string bone, float time)
    {
        var bent = 1 - Reaches.Where(reach => reach.Opens(bone)).Sum(reach => reach.WeightAt(time));
        return _turns
            .GetValueOrDefault(bone, [])
            .Select(track => track.At(time) * (bent * MathF.PI / 180))
            .Aggregate(Matrix4x4.Identity, (all, turn) => all * Turn(turn));
    }

    public Vector3 MoveOf(string bone, float time) =>
        _moves.GetValueOrDefault(bone, []).Aggregate(Vector3.Zero, (all, track) => all + track.At(time) / 100);

    private static Matrix4x4 Turn(Vector3 angles) =>
        Matrix4x4.CreateRotationX(angles.X) * Matrix4x4.CreateRotationY(angles.Y) * Matrix4x4.CreateRotationZ(angles.Z);

    private void Add(string folder, XElement root, bool mirrored)
    {
        mirrored ^= (bool?)root.Attribute("mirrored") ?? false;
        if (root.Attribute("over")?.Value is { } below)
            Add(folder, XElement.Load(Path.Combine(folder, below + ".xml")), mirrored);
        if (mirrored)
            root = OtherSide(root);
        foreach (var element in root.Elements("Reach"))
        {
            var hand = element.Attribute("hand")!.Value;
            Reaches.Add(Reach.Read(element, hand == "*" ? "Left" : hand, Length));
            if (hand == "*")
                Reaches.Add(Reach.Read(Mirrored(element, isPosition: true), "Right", Length));
        }
        foreach (var element in root.Elements().Where(element => element.Name != "Reach"))
        {
            var tracks = element.Name == "Move" ? _moves : _turns;
            var bone = element.Attribute("bone")!.Value;
            if (!bone.Contains('*'))
            {
                Add(tracks, bone, element);
                continue;
            }
            Add(tracks, bone.Replace("*", "Left"), element);
            Add(tracks, bone.Replace("*", "Right"), Mirrored(element, isPosition: element.Name == "Move"));
        }
    }

    private void Add(Dictionary<string, List<MotionTrack>> tracks, string bone, XElement element)
    {
        if (!tracks.TryGetValue(bone, out var list))
        {
            list = [];
            tracks[bone] = list;
        }
        list.Add(MotionTrack.Read(element.Attribute("keys")!.Value, Loops ? Length : null));
    }

    /// <summary>The same motion with left and right exchanged.</summary>
    private static XElement OtherSide(XElement root)
    {
        var other = new XElement(root.Name, root.Attributes());
        foreach (var element in root.Elements())
        {
            var side = element.Attribute("bone") ?? element.Attribute("hand")!;
            var copy = side.Value.Contains('*') ? new XElement(element) : Mirrored(element, isPosition: element.Name != "Turn");
            copy.SetAttributeValue(
                side.Name,
                side.Value.StartsWith("Left") ? side.Value.Replace("Left", "Right") : side.Value.Replace("Right", "Left")
            );
            other.Add(copy);
        }
        return other;
    }

    /// <summary>What the other side does: the same nod, the opposite turn and lean; a position or direction only changes sides.</summary>
    private static XElement Mirrored(XElement element, bool isPosition)
    {
        var other = new XElement(element);
        foreach (var attribute in other.Attributes().Where(attribute => attribute.Value.Contains(',')))
            attribute.Value = string.Join(' ', attribute.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Key));
        return other;

        string Key(string key)
        {
            var start = key.IndexOf(':') + 1;
            var numbers = key[start..].Split(',').Select(number => float.Parse(number, CultureInfo.InvariantCulture)).ToArray();
            float[] mirrored = isPosition ? [-numbers[0], numbers[1], numbers[2]] : [numbers[0], -numbers[1], -numbers[2]];
            return key[..start] + string.Join(',', mirrored.Select(number => number.ToString(CultureInfo.InvariantCulture)));
        }
    }
}
