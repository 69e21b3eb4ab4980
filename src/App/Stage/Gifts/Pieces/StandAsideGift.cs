namespace Tesmira.Features;

/// <summary>The slots for stands are behind the avatar. This one moves its pieces out on the side of its slot, where one sees them.</summary>
public sealed class StandAsideGift : GiftBehaviour
{
    /// <summary>Beside the arms of the broadest body.</summary>
    private const float LeastDistance = 0.42f;
    private const float DistanceOfSlot = 0.6f;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    protected override bool SetUp()
    {
        var slot = Owner.LocalPosition.X;
        var distance = LeastDistance + DistanceOfSlot * Math.Abs(slot);
        var place = slot > 0 ? distance : -distance;
        foreach (var piece in _pieces)
            piece.LocalPosition += Vector3.UnitX * (place - slot);
        return true;
    }
}
