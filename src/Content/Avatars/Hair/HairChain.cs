/*
 * Turns the middle points of one group of locks into three swinging bones and an end bone, and
 * registers them as a spring chain. The constructor averages the points at four heights, fits
 * these joints to the body's head and adds the bones from the top down, since each names the one
 * before it as parent. WeightsAt then blends vertices between the head and the bones by the same
 * four heights, which stay those of the drawn hair, not of the fitted joints.
 */
namespace Tesmira.Content;

/// <summary>Three bones along the mean middle line of a group of locks.</summary>
internal sealed class HairChain
{
    /// <summary>The radius that keeps locks off the body, in metres.</summary>
    private const float Thickness = .018f;

    private readonly float[] _heights;
    private readonly int[] _bones = new int[3];
    private readonly int _head;

    public HairChain(PartDraft part, string item, string name, List<Vector3> middle)
    {
        var isTail = name.Contains("Tail");
        var top = middle.Max(p => p.Y);
        // Loose hair swings only from 35 mm above the chin downwards; what lies higher stays with
        // the head. A tail swings from its highest point.
        if (!isTail)
            top = MathF.Min(top, BodyShape.Chin + .035f);
        var low = middle.Min(p => p.Y);
        _heights = [top, Lerp(top, low, .34f), Lerp(top, low, .67f), low];
        _head = part.Skeleton["Head"];

        var joints = _heights.Select(height => part.Body.Shape.FitHead(MiddleAt(middle, height))).ToArray();
        for (var i = 0; i < 3; i++)
        {
            var along = Vector3.Normalize(joints[i + 1] - joints[i]);
            var second = Vector3.Normalize(Vector3.UnitZ - along * along.Z);
            _bones[i] = part.Skeleton.Add($"{item}_{name}{i + 1}", i == 0 ? "Head" : $"{item}_{name}{i}", along, second, joints[i]);
        }
        part.Skeleton.Add($"{item}_{name}4", $"{item}_{name}3", Vector3.Normalize(joints[3] - joints[2]), Second(joints), joints[3]);
        var swing = isTail ? HairSwing.Tail : HairSwing.Loose;
        part.Chains.Add(
            new SpringBoneChain(
                [.. Enumerable.Range(1, 3).Select(i => $"{item}_{name}{i}")],
                $"{item}_{name}4",
                swing.Stiffness,
                swing.Drag,
                Thickness,
                swing.Reach,
                ["Head", "Chest", "LeftShoulder", "RightShoulder", BackWear.ColliderName]
            )
        );
    }

    /// <summary>The weights of the bones at this height of the drawn hair.</summary>
    public BoneMix WeightsAt(float height)
    {
        var half = (_heights[0] - _heights[1]) * .5f;
        // The edges run downwards, so each value grows from 0 to 1 as the height falls, and the
        // four weights add up to 1. With heights .300, .198, .099 and 0, half is .051: a vertex at
        // .198 gets first 1, second .5 and third 0, so the first two bones share it equally.
        var first = SmoothStep(_heights[0] + half * .4f, _heights[0] - half, height);
        var second = SmoothStep(_heights[1] + half, _heights[1] - half, height);
        var third = SmoothStep(_heights[2] + half, _heights[2] - half, height);
        return new(
            _head,
            _bones[0],
            _bones[1],
            _bones[2],
            new(1 - first, first * (1 - second), first * second * (1 - third), first * second * third)
        );
    }

    private static Vector3 Second(Vector3[] joints)
    {
        var along = Vector3.Normalize(joints[3] - joints[2]);
        return Vector3.Normalize(Vector3.UnitZ - along * along.Z);
    }

    private static Vector3 MiddleAt(List<Vector3> middle, float height)
    {
        // Averages the nearest twentieth of the points, but at least two: 210 points give 10, and
        // the 21 of a single lock give 2.
        var near = middle.OrderBy(p => MathF.Abs(p.Y - height)).Take(Math.Max(2, middle.Count / 20)).ToList();
        return near.Aggregate(Vector3.Zero, (sum, p) => sum + p) / near.Count;
    }
}
