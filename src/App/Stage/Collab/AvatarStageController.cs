namespace Tesmira.Features;

/// <summary>The parent of all avatars on the stage. Worlds move it to where they need it, and reset it when they end.</summary>
public sealed class AvatarStageController : Component
{
    private Vector3 _defaultPosition;
    private Vector3 _defaultAngle;

    public void SetTransform(Vector3 position, Vector3 angle)
    {
        Owner.Position = position;
        Owner.Angles = angle;
    }

    public void ResetTransform()
    {
        Owner.LocalPosition = _defaultPosition;
        Owner.LocalAngles = _defaultAngle;
        SetEnableColliders(true);
    }

    /// <summary>Lets gifts collide with the avatars, or fall through them.</summary>
    public void SetEnableColliders(bool isEnabled)
    {
        foreach (var collider in Owner.GetAllBelow<Collider>(inactiveToo: true))
            if (collider.Owner.Layer == LayerValue.GiftOnlyLayer)
                collider.Enabled = isEnabled;
    }

    protected override void OnCreate()
    {
        _defaultPosition = Owner.LocalPosition;
        _defaultAngle = Owner.LocalAngles;
    }
}
