namespace Tesmira.Features;

/// <summary>
/// Something special that a gift does: a component on the same object as its <see cref="GiftController"/>. Behaviours are set up in the order of the
/// template, and only on a gift that was spawned; a game may use the same template as a prop.
/// </summary>
public abstract class GiftBehaviour : Component
{
    /// <summary>The name under which its <see cref="Status"/> goes to viewers; null when they need none.</summary>
    public virtual GiftAttribute? Attribute => null;

    /// <summary>What the owner's device has decided; -1 before that.</summary>
    public int Status { get; protected set; } = -1;

    /// <summary>Null while the template serves as a prop.</summary>
    protected GiftController Gift { get; private set; } = null!;

    /// <returns>False when the gift cannot be shown now.</returns>
    public bool Init(GiftController gift)
    {
        Gift = gift;
        // On the owner's device only a gift that has changed stages has a status already.
        if (Attribute is { } attribute && !gift.IsViewer)
            SyncStatus(gift.SyncData[attribute]);
        return SetUp();
    }

    /// <summary>Takes over the owner's status on a viewer's device, if it has risen. Called every frame.</summary>
    public virtual void SyncStatus(int status)
    {
        if (status <= Status)
            return;
        Advance(status);
        Status = status;
    }

    /// <summary>Called when the gift has been put on an avatar again.</summary>
    public virtual void Rebind() { }

    protected virtual bool SetUp() => true;

    /// <summary>Shows the status; <see cref="Status"/> is still the previous one.</summary>
    protected virtual void Advance(int status) { }
}
