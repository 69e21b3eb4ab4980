namespace Tesmira.Features;

/// <summary>One parked gift, and where each of its pieces belongs.</summary>
public sealed class GiftWarehousePartition
{
    private readonly List<Entry> _entries = [];

    /// <summary>Parks the gift's root and the pieces that have left it.</summary>
    public GiftWarehousePartition(GiftController gift, string targetPumloId, SceneObject escapeParent)
    {
        GiftController = gift;
        TargetPumloId = targetPumloId;
        foreach (
            var piece in gift.GetChildSceneObjects().Where(piece => piece != null && (piece == gift.Owner || !piece.IsBelow(gift.Owner))).ToList()
        )
            if (piece.Parent is { } parent && !gift.GetChildSceneObjects().Contains(parent))
            {
                var isOnAvatar = gift.Target != null && parent.IsBelow(gift.Target.Owner);
                _entries.Add(new Entry(isOnAvatar ? parent.Name : "", parent, piece));
                piece.SetParent(escapeParent, Keep.Local);
            }
    }

    public GiftController GiftController { get; }
    public string TargetPumloId { get; }
    public bool IsDependsOnAvatar => _entries.Exists(static entry => entry.MobileType != "");

    /// <summary>Puts the pieces back. A piece whose locator the avatar lacks is destroyed.</summary>
    public void Restore(AvatarModerator? avatar)
    {
        foreach (var (mobileType, originalParent, piece) in _entries.Where(static entry => entry.RestoreTarget != null))
        {
            var parent = mobileType == "" ? originalParent : avatar!.Owner.FindDeep(mobileType, includeInactive: true);
            if (parent != null)
                piece.SetParent(parent, Keep.Local);
            else
                piece.Destroy();
        }
        if (avatar != null)
            GiftController.OverrideTargetAvatar(avatar);
    }

    /// <param name="MobileType">The avatar's locator; empty for a piece on the stage.</param>
    private sealed record Entry(string MobileType, SceneObject OriginalParent, SceneObject RestoreTarget);
}
