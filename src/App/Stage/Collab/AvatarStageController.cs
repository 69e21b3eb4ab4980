namespace Tesmira.Features;

/// <summary>The ground on which all avatars of the stage stand. Worlds take it with them, and put it back at their end.</summary>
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

    /// <summary>Lets gifts fall on the avatars, or through them.</summary>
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
