/*
 * Samples a Motion on a Skeleton and writes the result as an animation clip or as a single pose.
 * Make and MakePose call SolvePose for a moment, which fills _world with the matrix of each bone;
 * Local then turns these into positions and angles relative to the parent. Pose applies the
 * authored turns from parent to child, SolveLeg keeps the ankles in place, and SolveArm leads
 * hands to their targets. The two solvers leave results in _placed for Pose to take up, so the
 * order of these calls matters, and an instance can solve only one moment at a time.
 */
using System.Globalization;
using System.Text;
using System.Xml.Linq;
using Engine;

namespace Tesmira.Content;

/// <summary>Computes the clip of a motion for one body. Feet stay where they stand, whatever the hips do.</summary>
internal sealed class MotionClip(Motion motion, Skeleton skeleton)
{
    private static readonly string[] LegBones = ["UpLeg", "Leg", "Foot"];
    private static readonly string[] ArmBones = ["Arm", "ForeArm", "Hand"];

    /// <summary>
    /// Each bone's matrix in the character's space at the moment solved last. Local reads it, so
    /// SolvePose has to come first.
    /// </summary>
    private readonly Dictionary<string, Matrix4x4> _world = [];

    /// <summary>Shins, feet and arms that inverse kinematics has placed already, so that the loop over all bones leaves them there.</summary>
    private readonly Dictionary<string, Matrix4x4> _placed = [];

    /// <summary>The clip as the engine reads it, for the bones that the motion names.</summary>
    public XElement Make()
    {
        // At least one step, so that the division below is never by zero. Two seconds at rate 10
        // give 20 steps and 21 keys, the last exactly at the end.
        var frames = Math.Max(1, (int)MathF.Round(motion.Length * motion.Rate));
        // Legs are solved only if the hips are moved at the start or move or turn later. Otherwise
        // they keep to their authored turns, and the hips get no position track.
        var standing = motion.MoveOf("Hips", 0) != default || !motion.IsStill("Hips");
        // In the skeleton's order. Legs are added even if the motion does not name them, since
        // their angles change with the hips.
        var bones = skeleton.Bones.Select(bone => bone.Name).Where(name => motion.Turned.Contains(name) || (standing && IsLeg(name))).ToList();
        var keys = bones.ToDictionary(bone => bone, _ => new StringBuilder());
        var hips = new StringBuilder();
        var last = new Dictionary<string, Vector3>();
        for (var frame = 0; frame <= frames; frame++)
        {
            var time = motion.Length * frame / frames;
            SolvePose(time, standing);
            // A still bone needs just its first key. Legs and reaching arms are exceptions: their
            // own turns may be constant while the solvers change their angles.
            foreach (var bone in bones)
                if (frame == 0 || !motion.IsStill(bone) || IsReaching(bone) || (standing && IsLeg(bone)))
                {
                    last[bone] = Nearest(Local(bone).Angles, last.GetValueOrDefault(bone));
                    Write(keys[bone], time, last[bone]);
                }
            if (standing && (frame == 0 || !motion.IsStill("Hips")))
                Write(hips, time, Local("Hips").Position);
        }
        return new XElement(
            "AnimationClip",
            new XAttribute("length", Text(motion.Length)),
            new XAttribute("loop", motion.Loops),
            standing ? Track("Hips", "Position", hips) : null,
            bones.Select(bone => Track(bone, "Angles", keys[bone]))
        );
    }

    /// <summary>The pose of all bones at one moment.</summary>
    public XElement MakePose(float time = 0)
    {
        // Poses are always solved as standing and contain all bones, so names, positions and
        // angles are three lists in the same order.
        SolvePose(time, standing: true);
        var bones = skeleton.Bones.Select(bone => (bone.Name, Local: Local(bone.Name))).ToArray();
        return new XElement(
            "DevPoseParameter",
            new XAttribute("bones", string.Join(' ', bones.Select(bone => bone.Name))),
            new XElement("LocalPositions", bones.Select(bone => Item(bone.Local.Position))),
            new XElement("LocalEulerAngles", bones.Select(bone => Item(bone.Local.Angles)))
        );

        static XElement Item(Vector3 value) => new("Item", $"{Text(value.X)} {Text(value.Y)} {Text(value.Z)}");
    }

    private void SolvePose(float time, bool standing)
    {
        // The first pass gives the shoulders and the arms' own pose, from which SolveArm starts.
        // The second takes up the placed arms and lets the fingers follow the new hand; without it
        // they would stay where the old one was.
        Pose(time, standing);
        if (motion.Reaches.Count == 0)
            return;
        foreach (var reach in motion.Reaches.Where(reach => reach.WeightAt(time) > 0))
            SolveArm(reach, time);
        Pose(time, standing);
    }

    private bool IsReaching(string bone) => motion.Reaches.Any(reach => ArmBones.Any(arm => bone == reach.Side + arm));

    private static bool IsLeg(string bone) => LegBones.Any(leg => bone == "Left" + leg || bone == "Right" + leg);

    private static XElement Track(string bone, string member, StringBuilder keys) =>
        new(
            "Track",
            new XAttribute("object", bone),
            new XAttribute("member", member),
            new XAttribute("blend", "Linear"),
            new XAttribute("keys", keys.ToString().Trim())
        );

    private void Pose(float time, bool standing)
    {
        // Parents must come before their children in the skeleton, because a child is multiplied
        // by the matrix its parent has just received.
        foreach (var (name, parent, rest) in skeleton.Bones)
        {
            // Removing the entry uses it up, so a placement does not leak into the next pass or
            // moment.
            if (_placed.Remove(name, out var placed))
            {
                _world[name] = placed;
                continue;
            }
            // The turn is authored around the character's axes, so the bone's rest rotation and
            // its transpose, which is its inverse, carry it over to the bone's own axes. Without a
            // turn the two cancel out and skeleton.Local remains.
            var turned = Frame(rest) * motion.TurnOf(name, time) * Matrix4x4.Transpose(Frame(rest)) * skeleton.Local(skeleton[name]);
            var world = parent < 0 ? turned : turned * _world[skeleton.Bones[parent].Name];
            // Added after the parent's matrix, so a move follows the character's axes however the
            // parent is turned. Children inherit it through _world.
            world.Translation += motion.MoveOf(name, time);
            _world[name] = world;
            // The hip joint is now known and shin and foot are still to come in the loop, which
            // will find them in _placed.
            if (standing && IsLeg(name) && name.EndsWith(LegBones[0]))
                SolveLeg(name[..^LegBones[0].Length], time);
        }
    }

    /// <summary>Bends a leg so that its ankle stays in place and its knee points forwards.</summary>
    private void SolveLeg(string side, float time)
    {
        var thigh = side + LegBones[0];
        var shin = side + LegBones[1];
        var foot = side + LegBones[2];
        var hip = _world[thigh].Translation;
        // Measured from the foot's rest position, not from the shin, and therefore independent of
        // the hips.
        var ankle = skeleton.PositionOf(foot) + motion.MoveOf(foot, time);
        var upper = Vector3.Distance(skeleton.PositionOf(thigh), skeleton.PositionOf(shin));
        var lower = Vector3.Distance(skeleton.PositionOf(shin), skeleton.PositionOf(foot));
        var down = Vector3.Normalize(ankle - hip);
        // Kept just short of the full length, so that a leg whose hip is too far away stays
        // slightly bent.
        var length = MathF.Min(Vector3.Distance(ankle, hip), (upper + lower) * .9995f);
        // The law of cosines gives how far down the line from hip to ankle the knee lies. With
        // both bones 0.4 long and a distance of 0.6 it is 0.3, and the knee stands out by the root
        // of 0.16 - 0.09, about 0.26.
        var along = (length * length + upper * upper - lower * lower) / (2 * length);
        var forward = ForwardOf(down);
        var knee = hip + down * along + forward * MathF.Sqrt(MathF.Max(0, upper * upper - along * along));
        // The thigh has had its turn in the loop and is overwritten directly. Authored turns of
        // thigh and shin thus have no effect on a standing leg; those of the foot do.
        _world[thigh] = LegFrame(hip, knee);
        _placed[shin] = LegFrame(knee, ankle);
        // Turned from its rest rotation in the character's space, so the foot does not tilt with
        // the shin.
        var flat = Frame(skeleton.Bones[skeleton[foot]].Rest) * motion.TurnOf(foot, time);
        flat.Translation = ankle;
        _placed[foot] = flat;
    }

    /// <summary>Blends an arm's own pose with the one that reaches for the target.</summary>
    private void SolveArm(Reach reach, float time)
    {
        var upper = reach.Side + ArmBones[0];
        var lower = reach.Side + ArmBones[1];
        var hand = reach.Side + ArmBones[2];
        var shoulder = _world[upper].Translation;
        // Targets are given from the middle between both shoulders. _world is only read here, so a
        // second arm starts from the same pose as the first.
        var middle = (_world["LeftArm"].Translation + _world["RightArm"].Translation) / 2;
        var lengths = (
            Upper: Vector3.Distance(skeleton.PositionOf(upper), skeleton.PositionOf(lower)),
            Lower: Vector3.Distance(skeleton.PositionOf(lower), skeleton.PositionOf(hand))
        );
        var solved = reach.Solve(time, shoulder, middle, lengths.Upper, lengths.Lower);
        var weight = reach.WeightAt(time);
        // Only rotations are blended. Elbow and wrist are then found again along the x axis of
        // each blended bone at its full length; blending the positions themselves would shorten
        // the arm halfway.
        var first = Between(_world[upper], solved.Upper, weight, shoulder);
        var elbow = shoulder + Vector3.TransformNormal(Vector3.UnitX, first) * lengths.Upper;
        var second = Between(_world[lower], solved.Lower, weight, elbow);
        var wrist = elbow + Vector3.TransformNormal(Vector3.UnitX, second) * lengths.Lower;
        _placed[upper] = first;
        _placed[lower] = second;
        _placed[hand] = Between(_world[hand], solved.Hand, weight, wrist);
    }

    private static Matrix4x4 Between(Matrix4x4 from, Matrix4x4 to, float weight, Vector3 at)
    {
        // Weight 0 gives the first rotation and 1 the second. The translations of both matrices
        // are ignored in favour of the given point.
        var turn = Quaternion.Slerp(Quaternion.CreateFromRotationMatrix(from), Quaternion.CreateFromRotationMatrix(to), weight);
        return Matrix4x4.CreateFromQuaternion(turn) with { Translation = at };
    }

    /// <summary>Where the front of a leg points: forwards while it stands, up once it is stretched out on a bed.</summary>
    private static Vector3 ForwardOf(Vector3 along) => Vector3.Normalize(new(0, along.Z, -along.Y));

    /// <summary>A leg bone's axes: along the leg, forwards and sideways.</summary>
    private static Matrix4x4 LegFrame(Vector3 from, Vector3 to)
    {
        var along = Vector3.Normalize(to - from);
        var forward = ForwardOf(along);
        var side = Vector3.Cross(along, forward);
        return new(along.X, along.Y, along.Z, 0, forward.X, forward.Y, forward.Z, 0, side.X, side.Y, side.Z, 0, from.X, from.Y, from.Z, 1);
    }

    private static Matrix4x4 Frame(Matrix4x4 rest) => rest with { M41 = 0, M42 = 0, M43 = 0 };

    /// <summary>Position and angles relative to the parent, in the engine's own space.</summary>
    private (Vector3 Position, Vector3 Angles) Local(string bone)
    {
        var parent = skeleton.Bones[skeleton[bone]].Parent;
        var above = parent < 0 ? Matrix4x4.Identity : _world[skeleton.Bones[parent].Name];
        // Undoing the parent's matrix leaves the part that belongs to the bone; a bone without a
        // parent is taken as it is.
        Matrix4x4.Invert(above, out var inverse);
        var local = _world[bone] * inverse;
        var turn = Quaternion.CreateFromRotationMatrix(local);
        // The engine's x axis runs the other way. Mirroring it negates x in the position and y and
        // z in the quaternion: a turn of 30 degrees around y becomes -30.
        var mirrored = new Quaternion(turn.X, -turn.Y, -turn.Z, turn.W);
        return (new(-local.M41, local.M42, local.M43), mirrored.ToAngles());
    }

    /// <summary>The same rotation in the angles closest to the previous key: from 359 to 1 a bone would go all the way round.</summary>
    private static Vector3 Nearest(Vector3 angles, Vector3 before)
    {
        var plain = WayTo(angles);
        // The same rotation can also be written with these angles, and the way to them may be
        // shorter. The result is not brought back into a range: after 359, an angle of 1 becomes
        // 361, so linear blending takes the short way.
        var flipped = WayTo(new(180 - angles.X, angles.Y + 180, angles.Z + 180));
        return before + (plain.Length() <= flipped.Length() ? plain : flipped);

        Vector3 WayTo(Vector3 to) =>
            new(Rotations.Difference(before.X, to.X), Rotations.Difference(before.Y, to.Y), Rotations.Difference(before.Z, to.Z));
    }

    /// <summary>
    /// The same "time:x,y,z" form that MotionTrack reads. The space at the end separates keys, and
    /// Track trims the last one.
    /// </summary>
    private static void Write(StringBuilder keys, float time, Vector3 value) =>
        keys.Append($"{Text(time)}:{Text(value.X)},{Text(value.Y)},{Text(value.Z)} ");

    /// <summary>Adding 0 turns -0 into 0, so that equal poses have equal texts.</summary>
    private static string Text(float number) => (MathF.Round(number * 10000) / 10000 + 0f).ToString(CultureInfo.InvariantCulture);
}
