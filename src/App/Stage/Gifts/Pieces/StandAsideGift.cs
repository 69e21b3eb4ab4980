namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar. This one moves its pieces out on the side of its slot, where one sees them. Guests take that
/// place; beside them it stands on the ends of the gift table.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    /// <summary>Beside the arms of the broadest body.</summary>
    private const float LeastDistance = 0.42f;
    private const float DistanceOfSlot = 0.6f;

    /// <summary>From the first row of slots to the table's end, before the avatars and below their faces.</summary>
    private static readonly Vector3 OntoTable = new(-0.06f, -0.02f, 1.3f);

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    private Vector3 _moved;

    protected override bool SetUp()
    {
        Place();
        return true;
    }

    /// <summary>Viewers follow the owner's.</summary>
    protected override void OnUpdate()
    {
        if (Gift != null && Gift.Decides)
            Place();
    }

    private void Place()
    {
        var slot = Owner.LocalPosition.X;
        var side = slot > 0 ? 1 : -1;
        var aside = new Vector3(LeastDistance + DistanceOfSlot * Math.Abs(slot), 0, 0);
        if (Gift.IsAmongGuests)
            aside += OntoTable;
        var move = aside with { X = side * aside.X - slot };
        if (move == _moved)
            return;
        foreach (var piece in _pieces)
            piece.LocalPosition += move - _moved;
        _moved = move;
    }
}
