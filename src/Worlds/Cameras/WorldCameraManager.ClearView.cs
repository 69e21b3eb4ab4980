namespace Tesmira.Worlds;

// Keeps the view of the player whom the camera shows free.
public sealed partial class WorldCameraManager
{
    private const float BodyRadius = 0.35f;
    private const float NeckHeight = 1.35f;

    /// <summary>A friend who stands this near before the camera would fill the picture.</summary>
    private const float FriendRadius = 1;

    /// <summary>Pushed by a wall against the user's own head, the camera looks over it. Nearer than this, hair would fill the picture.</summary>
    private const float OwnHeadRadius = 0.8f;

    private readonly ClearView _clearView = new();

    /// <summary>Whom the camera shows from outside.</summary>
    private WorldPlayer? _shown;

    /// <summary>Call it each frame after the camera was placed.</summary>
    /// <param name="isRevealing">A draw's camera shows the player instead, and the capsule in their hands must not make way.</param>
    public void ClearView(WorldCameraMode mode, WorldPlayer player, bool isRevealing)
    {
        _shown = mode == WorldCameraMode.Fps ? null : player;
        // While another view is shown, such as that of a room that is being decorated, nothing makes way either.
        var isShown = VirtualCamera == null || Camera.Owner.Get<CameraBrain>() is not { } brain || brain.Showing == VirtualCamera;
        if (isShown && !isRevealing)
            _clearView.Update(Camera, player, isFirstPerson: _shown == null);
        else
            _clearView.End();
    }

    /// <summary>
    /// Whether the camera looks into this player or what they ride on, or has them right before it while it shows another. In first person, the user's own
    /// head never counts.
    /// </summary>
    public bool IsTooNear(WorldPlayer player)
    {
        if (Camera == null || (player.IsMyAvatar && Parameter.Mode == WorldCameraMode.Fps))
            return false;
        if (_clearView.Hides(player))
            return true;
        var eye = Camera.Owner.Position;
        var feet = Worlds.ClearView.FeetBelowHead(player);
        var isBeforeShown = _shown != null && _shown != player && Vector3.Distance(eye, feet) < Vector3.Distance(eye, _shown.Owner.Position);
        var nearest = feet with { Y = feet.Y + Math.Clamp(eye.Y - feet.Y, 0, NeckHeight) };
        // A closet or a photo shows the user's face, however near it is.
        var showsFace = FramedViews > 0 && Vector3.Dot(player.Owner.Forward, eye - feet) > 0;
        var isAtWall =
            !showsFace && player == _shown && player.IsMyAvatar && _clampData is { MinCameraZ: var wall } && eye.Z < wall + CameraClearance;
        return Vector3.Distance(eye, nearest)
            < (
                isBeforeShown ? FriendRadius
                : isAtWall ? OwnHeadRadius
                : BodyRadius
            );
    }
}
