namespace Tesmira.Features;

/// <summary>One object of a gift. The motion stream identifies it by its index in the gift.</summary>
public sealed class GiftObject(bool isRoot, SceneObject sceneObject)
{
    /// <summary>In metres. An object that has moved less than this since it was last sent counts as still.</summary>
    private const float MinMovement = 0.001f;

    private Vector3 _sentPosition = new(float.NaN);

    public bool IsRoot => isRoot;
    public SceneObject SceneObject { get; } = sceneObject;
    public RigidBody? Rigidbody { get; } = sceneObject.Get<RigidBody>();
    public ParticleSystem? ParticleSystem { get; } = sceneObject.Get<ParticleSystem>();

    /// <summary>Whether its current position has been sent to viewers.</summary>
    public bool IsAtSentPosition => SceneObject == null || Vector3.Distance(_sentPosition, SceneObject.LocalPosition) < MinMovement;

    public void MarkSent()
    {
        if (SceneObject != null)
            _sentPosition = SceneObject.LocalPosition;
    }
}

/// <summary>Sets which layers gifts collide with: worn gifts must push neither their wearer nor the stage.</summary>
public static class GiftCollisionHelper
{
    public const uint ExceptGiftMask = ~LayerValue.GiftLayerMask;

    public static void SetExcludeLayer(SceneObject root, uint excludeLayers)
    {
        foreach (var collider in root.GetAllBelow<Collider>(inactiveToo: true))
            collider.ExcludedLayers = excludeLayers;
    }

    public static void SetExcludeLayerExceptGift(SceneObject root) => SetExcludeLayer(root, ExceptGiftMask);

    public static void ClearExcludeLayer(SceneObject root) => SetExcludeLayer(root, 0);

    /// <summary>Puts a gift, or a piece of one, on a locator of an avatar.</summary>
    public static void Attach(SceneObject piece, SceneObject locator)
    {
        SetExcludeLayerExceptGift(piece);
        piece.SetParent(locator, Keep.Local);
        piece.LocalPosition = Vector3.Zero;
        piece.LocalRotation = Quaternion.Identity;
    }
}
