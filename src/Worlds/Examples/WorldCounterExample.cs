namespace Tesmira.Worlds;

/// <summary>Counts the players who walk through it.</summary>
public sealed class WorldCounterExample : WorldCounterBase
{
    private const int SnapshotEvery = 5;

    [Authored]
    private readonly SceneObject _panelTransform;

    [Authored]
    private readonly bool _usePersistentMessage;

    [Authored]
    private readonly bool _enableSnapshot;

    [Authored]
    private readonly bool _enableOnlyMatchOwner;

    /// <summary>The first player to walk through becomes the component's owner, whose device counts from then on.</summary>
    [Authored]
    private readonly bool _giveComponentOwner;

    public override bool UsePersistentMessage => _usePersistentMessage;

    protected override string SyncTypeTag => "wce";

    protected override void OnContact(in Contact contact)
    {
        if (WorldPlayer.Entering(contact) is not { } player || (_enableOnlyMatchOwner && !player.Is(ActiveTarget.Owner)))
            return;
        _panelTransform.Pulse();
        if ((_giveComponentOwner && ChangeComponentOwner(player.Member!.MemberId)) || !IsSender)
            return;
        Count++;
        if (Count % SnapshotEvery == 0 && _enableSnapshot)
            Snapshot();
    }
}
