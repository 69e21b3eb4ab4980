namespace Tesmira.Worlds;

// Keeps the view of the player whom the camera shows free.
public sealed partial class WorldCameraManager
{
    private const float BodyRadius = 0.35f;
    private const float BodyHeight = 1.7f;

    private readonly ClearView _clearView = new();

    /// <summary>Call it each frame after the camera was placed.</summary>
    /// <param name="isRevealing">A draw's camera shows the player instead, and the capsule in their hands must not make way.</param>
    public void ClearView(WorldCameraMode mode, WorldPlayer player, bool isRevealing)
    {
        // While another view is shown, such as that of a room that is being decorated, nothing makes way either.
        var isShown = VirtualCamera == null || Camera.Owner.Get<CameraBrain>() is not { } brain || brain.Showing == VirtualCamera;
        if (isShown && !isRevealing)
            _clearView.Update(Camera, mode == WorldCameraMode.Fps ? null : player);
        else
            _clearView.End();
    }

    /// <summary>In first person, the user's own head never counts.</summary>
    public bool IsInside(WorldPlayer player)
    {
        if (Camera == null || (player.IsMyAvatar && Parameter.Mode == WorldCameraMode.Fps))
            return false;
        var fromFeet = Camera.Owner.Position - player.Owner.Position;
        return fromFeet.Y is > 0 and < BodyHeight && new Vector2(fromFeet.X, fromFeet.Z).LengthSquared() < BodyRadius * BodyRadius;
    }
}
