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

    private Camera? _camera;
    private float _signDistance;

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
            if (_camera == null || !Owner.ActiveInScene || Target != null)
                return null;
            var sign = _sign.LocalPosition.X;
            var left = _camera.Owner.Right * Math.Min(-Radius, sign - SignRadius);
            var right = _camera.Owner.Right * Math.Max(Radius, sign + SignRadius);
            var lower = _camera.ToScreen(Owner.Position + left - Radius * Vector3.UnitY);
            var upper = _camera.ToScreen(Owner.Position + right + Height * Vector3.UnitY);
            return _camera.IsInPicture(lower) ? new Rect(lower.X, lower.Y, upper.X - lower.X, upper.Y - lower.Y) : null;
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

    protected override void OnCreate() => _signDistance = _sign.LocalPosition.X;

    protected override void OnLate()
    {
        KeepSignInPicture();
        if (Target != null)
            Pivot.Position = Target.Position with { Y = Defines.FishDepth * (1.25f + 0.25f * MathF.Sin(6 * (float)App.Time.Now)) };
        else if (Pivot.LocalPosition != default)
            ResetBuoyPivotPosition(updateRootPosition: true);
    }

    /// <summary>Near the right edge the sign stands on the other side.</summary>
    private void KeepSignInPicture()
    {
        if (_camera == null)
            _camera = VodoCameraInjector.GetVodoCamera();
        if (_camera == null)
            return;
        var end = _camera.ToScreen(Owner.Position + (_signDistance + SignRadius) * _camera.Owner.Right);
        _sign.LocalPosition = _sign.LocalPosition with { X = end.X > _camera.PixelSize.X ? -_signDistance : _signDistance };
    }
}
