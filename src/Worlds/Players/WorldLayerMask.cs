namespace Tesmira.Worlds;

public static class WorldLayerMask
{
    /// <summary>What a player stands on and bumps into.</summary>
    public const uint PlayerCollisionLayerMask = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldLayer | CameraCollisionLayerMask;

    /// <summary>What the camera stays in front of.</summary>
    public const uint CameraCollisionLayerMask = 1u << LayerValue.WorldStageLayer;

    /// <summary>The colliders from which gifts bounce off an avatar are part of its player's body, and must not catch on anything else.</summary>
    public static void SetCollisionRules()
    {
        foreach (var layer in (int[])[LayerValue.GiftOnlyLayer, LayerValue.MultiGameLayer, LayerValue.WorldLayer, LayerValue.WorldStageLayer, LayerValue.TransparentFXLayer])
            App.Physics.SetCollides(LayerValue.GiftOnlyLayer, layer, false);
    }
}
