namespace Tesmira.Fishing;

/// <summary>
/// Moves the picture to where the interface leaves it free: to the left in a wide window while a panel stands at the right, and up in a narrow one
/// while a float would lie behind the bet and the bars below it. Players in a wide window, where the sea in front is free, cast there.
/// </summary>
[Needs(typeof(Camera))]
[Needs(typeof(CameraBrain))]
public sealed class FreeFraming : Component
{
    /// <summary>The free part of the window begins at this height, in units of its canvases. A float at this height shows completely.</summary>
    private const float FreeFrom = 176;

    /// <summary>As a share of half the picture. The crew's rods stay below the live's title.</summary>
    private const float MaxRise = 0.14f;

    /// <summary>Seconds after which the picture has come two thirds of the way.</summary>
    private const float FollowTimeConstant = 0.35f;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly FishingPresenter _fishingPresenter;

    [Inject]
    private readonly StageObjects _stage;

    private Camera _camera = null!;
    private CameraBrain _brain = null!;

    /// <summary>Whether the crew is seen from the usual position, or from one that shakes around it.</summary>
    private bool ShowsCrew => _brain.Showing.OrNull() is { } view && view.Owner.Parent == _stage.MainCam.Owner.Parent;

    /// <summary>Runs after the floats have moved.</summary>
    protected override int LateOrder => 40;

    protected override void OnCreate()
    {
        _camera = Owner.Require<Camera>();
        _brain = Owner.Require<CameraBrain>();
    }

    protected override void OnLate()
    {
        var rise = App.Screen.Width < App.Screen.Height && ShowsCrew ? Math.Clamp(FindRise(), 0, MaxRise) : 0;
        var part = 1 - MathF.Exp(-App.Time.Delta / FollowTimeConstant);
        _camera.LensShift = Vector2.Lerp(_camera.LensShift, new Vector2(FindAside(), rise), part);
    }

    /// <summary>How far the middle of the scene is to lie beside the middle of the window.</summary>
    private static float FindAside() => StageArea.BesidePanel is { } area ? 2 * area.Center.X / App.Screen.Width - 1 : 0;

    /// <summary>How far the lowest float is below the free part of the window; negative if it is inside.</summary>
    private float FindRise()
    {
        var lowest = float.MaxValue;
        for (var i = 0; i < _playerManager.Players.Count; i++)
            if (_fishingPresenter.FishermanOf(_playerManager.Players[i].PumloId) is { IsActiveBuoy: true } fisherman)
                lowest = Math.Min(lowest, _camera.ToScreen(fisherman.GetBuoyPivotTransform()!.Position).Y);
        var free = FreeFrom * LiveLayout.PixelsPerUnit;
        return lowest == float.MaxValue ? 0 : 2 * (free - lowest) / App.Screen.Height + _camera.LensShift.Y;
    }
}
