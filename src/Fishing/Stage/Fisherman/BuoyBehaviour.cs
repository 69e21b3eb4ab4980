namespace Tesmira.Fishing;

/// <summary>A float. During a fight it follows the fish's mouth and bobs below the surface.</summary>
public sealed class BuoyBehaviour : Component, IWatchedSpot
{
    /// <summary>From the middle of the float: half its width, and how far up its sign reaches.</summary>
    private const float Radius = 0.13f;
    private const float Height = 0.78f;

    /// <summary>Half the width of the sign, which stands beside the float.</summary>
    private const float SignRadius = 0.18f;

    /// <summary>Fish and fights move this child; the root takes over its position afterwards.</summary>
    [Authored]
    public SceneObject Pivot { get; private set; }

    /// <summary>The sign that jumps up at a nibble. Hidden during a fight, when there is nothing left to strike at.</summary>
    [Authored]
    private readonly SceneObject _sign;

    public SceneObject? Target
    {
        get;
        set
        {
            field = value;
            _sign.Active = value == null;
        }
    }

    /// <summary>With the place of its sign, which may jump up at any moment. In a fight the user follows the fish instead.</summary>
    public Rect? OnScreen
    {
        get
        {
            var camera = VodoCameraInjector.GetVodoCamera();
            if (camera == null || !Owner.ActiveInScene || Target != null)
                return null;
            var sign = _sign.LocalPosition.X;
            var left = camera.Owner.Right * Math.Min(-Radius, sign - SignRadius);
            var right = camera.Owner.Right * Math.Max(Radius, sign + SignRadius);
            var lower = camera.ToScreen(Owner.Position + left - Radius * Vector3.UnitY);
            var upper = camera.ToScreen(Owner.Position + right + Height * Vector3.UnitY);
            return camera.IsInPicture(lower) ? new Rect(lower.X, lower.Y, upper.X - lower.X, upper.Y - lower.Y) : null;
        }
    }

    /// <summary>Runs before the fishing line, which ends at the float.</summary>
    protected override int LateOrder => 30;

    public void ResetBuoyPivotPosition(bool updateRootPosition)
    {
        if (updateRootPosition)
            Owner.Position = Pivot.Position;
        Pivot.LocalPosition = default;
    }

    protected override void OnLate()
    {
        if (Target != null)
            Pivot.Position = Target.Position with { Y = Defines.FishDepth * (1.25f + 0.25f * MathF.Sin(6 * (float)App.Time.Now)) };
        else if (Pivot.LocalPosition != default)
            ResetBuoyPivotPosition(updateRootPosition: true);
    }
}
