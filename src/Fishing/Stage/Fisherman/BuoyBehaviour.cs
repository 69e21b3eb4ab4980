namespace Tesmira.Fishing;

/// <summary>A float. During a fight it follows the fish's mouth and bobs below the surface.</summary>
public sealed class BuoyBehaviour : Component
{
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
