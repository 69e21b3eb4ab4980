namespace Tesmira.Worlds;

// What the camera touches, and what stands between it and the player whom it shows, is left out of the picture.
public sealed partial class WorldCameraManager
{
    private const string ClearViewKeyword = "_CLEAR_VIEW_ON";

    /// <summary>Things nearer than this to the camera make way.</summary>
    private const float TouchDistance = 0.8f;

    /// <summary>What is this near to the player's middle belongs to them.</summary>
    private const float PlayerReach = 0.8f;

    /// <summary>In first person, the camera is inside of the player's own reach.</summary>
    private const float FpsTouchDistance = 0.5f;
    private const float BodyRadius = 0.35f;
    private const float BodyHeight = 1.7f;

    /// <summary>Call it each frame after the camera was placed.</summary>
    /// <param name="isRevealing">A draw's camera shows the player instead, and the capsule in their hands must not make way.</param>
    public void ClearView(WorldCameraMode mode, Vector3 feet, bool isRevealing)
    {
        var distance = Vector3.Distance(CameraTransform.Position, feet + Vector3.UnitY);
        var touch = mode == WorldCameraMode.Fps ? FpsTouchDistance : Math.Clamp(distance - PlayerReach, 0.01f, TouchDistance);
        App.Graphics.Globals.Set("_MainPlayer", new Vector4(feet, touch));
        App.Graphics.Globals.SetKeyword(ClearViewKeyword, !isRevealing);
    }

    /// <summary>In first person, the user's own head never counts.</summary>
    public bool IsInside(WorldPlayer player)
    {
        if (Camera == null || (player.IsMyAvatar && Parameter.Mode == WorldCameraMode.Fps))
            return false;
        var fromFeet = Camera.Owner.Position - player.Owner.Position;
        return fromFeet.Y is > 0 and < BodyHeight && new Vector2(fromFeet.X, fromFeet.Z).LengthSquared() < BodyRadius * BodyRadius;
    }

    private static void EndClearView() => App.Graphics.Globals.SetKeyword(ClearViewKeyword, false);
}
