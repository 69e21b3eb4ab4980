namespace Tesmira.Worlds;

// Keeps the view of the player whom the camera shows free.
public sealed partial class WorldCameraManager
{
    private const float BodyRadius = 0.35f;
    private const float BodyHeight = 1.7f;

    private readonly ClearView _clearView = new();

    /// <summary>Call it each frame after the camera was placed.</summary>
    public void ClearView(WorldCameraMode mode, WorldPlayer player)
    {
        // While another view is shown, such as that of a room that is being decorated, nothing makes way.
        if (VirtualCamera == null || Camera.Owner.Get<CameraBrain>() is not { } brain || brain.Showing == VirtualCamera)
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
