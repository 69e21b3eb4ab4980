namespace Tesmira.Worlds;

public static class WorldLayerMask
{
    /// <summary>What a player stands on and bumps into.</summary>
    public const uint PlayerCollisionLayerMask = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldLayer | CameraCollisionLayerMask;

    /// <summary>What the camera stays in front of.</summary>
    public const uint CameraCollisionLayerMask = 1u << LayerValue.WorldStageLayer;
}
