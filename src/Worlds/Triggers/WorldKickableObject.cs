namespace Tesmira.Worlds;

/// <summary>Flies off when a player runs into its trigger: in the direction that they face, and further the faster they run.</summary>
public sealed class WorldKickableObject : WorldTriggerItemBase
{
    [Authored]
    private readonly float _kickForce = 1;

    /// <summary>Only the owner's device moves it; the others follow by a pose sync on the same object.</summary>
    [Authored]
    private readonly bool _isSyncObject = true;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    private bool _canBeKicked = true;

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (!_canBeKicked || (_isSyncObject && _matchManager.Me?.Role != WorldMatchMemberRole.Owner))
            return;
        Owner.Require<RigidBody>().AddForce(_kickForce * player.Rigidbody.Velocity.LengthSquared() * player.Owner.Forward);
        _canBeKicked = false;
    }

    protected override void OnTriggerExited(WorldPlayer player) => _canBeKicked = true;
}
