/*
 * Plays a fight between fish shadows and a buoy as one tween sequence per shadow. `StartRampage`
 * builds the whole sequence up front, alternating reels towards the target with pulls back out to
 * a resistance point. While the buoy moves, a value tween beside it serves only as a per-frame
 * callback that places the shadow, through `RotateAroundBuoy` in a reel and `Follow` in a pull.
 */
namespace Tesmira.Fishing;

/// <summary>A scene with fish shadows: the A key starts their fight.</summary>
public sealed class DebugFishManager : Component
{
    [Authored]
    private readonly List<FishShadowBehaviour> _fishShadowList = [];

    [Authored]
    private readonly SceneObject _buoyObject;

    [Authored]
    private readonly Vector3 _fishBattleTarget;

    protected override void OnStart() =>
        this.OnKey(Key.A, () => _fishShadowList.ForEach(shadow => shadow.StartRampage(_buoyObject, _fishBattleTarget, 0, 4, 2)));
}

/// <summary>A fight without a server: the shadow circles the buoy, which nears its target between pulls.</summary>
public sealed class FishShadowBehaviour : Component
{
    /// <summary>
    /// One point per member, so `memberIndex` must be 0 to 3.
    /// </summary>
    private readonly Vector3[] _resistancePos = [.. Enumerable.Repeat(new Vector3(-0.27f, 2 * Defines.FishDepth, -2.7f), 4)];
    private float _currentBattleAngel;

    private FishShadowAnimatorController Animation => field ??= new(Owner.GetBelow<Animator>()!);

    public Sequence StartRampage(SceneObject buoy, Vector3 targetPosition, int memberIndex, float duration, int resistanceCount)
    {
        Animation.SetSpeed(1);
        Animation.RampageTurnRight();
        var fight = new Sequence();
        // With a duration of 4 and 2 pulls this is 4 - 3/4 = 3.25 s. The duration squared must
        // exceed `resistanceCount` + 1, or the time is not positive.
        var seconds = duration - (resistanceCount + 1) / duration;
        fight.Append(Owner.MoveTo(buoy.Position, 0.2f));
        Reel(targetPosition / (resistanceCount + 1), seconds);
        for (var i = resistanceCount; i >= 1; i--)
        {
            // The random factor scales the whole vector, so Y is set again to keep the depth
            // fixed.
            var pulledTo = (_resistancePos[memberIndex] * App.Random.Range(0.9f, 1.1f)) with { Y = 2 * Defines.FishDepth };
            fight.Call(Animation.Swim).Append(buoy.MoveTo(pulledTo, seconds)).Join(Tween.Value(0, 1, seconds, _ => Follow(buoy)));
            // The fractions are of the target's own coordinates: with 2 pulls the reels end at
            // 1/3, 1/3, 1/2 and then the full target.
            Reel(targetPosition / (i + 1), duration - i / duration);
        }
        // Without pulls the first reel has already divided by 1 and reached the target.
        if (resistanceCount >= 1)
            Reel(targetPosition, seconds);
        fight.BoundTo(this);
        return fight;

        void Reel(Vector3 to, float time) =>
            fight
                .Call(Animation.RampageTurnRight)
                .Append(buoy.MoveTo(to, time).With(Ease.Linear))
                .Join(Tween.Value(0, 1, time, _ => RotateAroundBuoy(buoy)));
    }

    private void RotateAroundBuoy(SceneObject buoy)
    {
        var point = buoy.Position + Vector3.Transform(new Vector3(0, Defines.FishDepth, 0.4f), Rotations.FromAngles(0, _currentBattleAngel, 0));
        // Turns before it moves; once on the point, it would have no direction to look in.
        Owner.LookAt(point);
        Owner.Position = point;
        _currentBattleAngel += 360 * App.Time.Delta;
    }

    private void Follow(SceneObject buoy)
    {
        var before = Owner.Rotation;
        Owner.LookAt(buoy.Position with { Y = Owner.Position.Y });
        // Covers a share of the turn that grows with the frame time: 0.02 s gives a fifth, and 0.1
        // s or more the whole turn.
        Owner.Rotation = Quaternion.Slerp(before, Owner.Rotation, Math.Min(1, App.Time.Delta / 0.1f));
        Owner.Position = buoy.Position;
    }
}
