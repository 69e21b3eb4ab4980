/*
 * Once the owner's id and the avatar manager are ready, picks a target avatar, and picks again
 * whenever an avatar is added or about to be removed. The chosen player goes to the
 * RoomController, and is remembered so that events that leave the target unchanged do nothing. In
 * another user's profile the target is found by the CollabUser role, which SetupAsync assigns
 * before the first choice.
 */
namespace Tesmira.Worlds;

/// <summary>Chooses the avatar that the room's camera follows: the user's own, the owner's for viewers, or the one whose profile is shown.</summary>
public sealed class RoomWorldPlayerSetUpper : Component
{
    [Authored]
    private readonly RoomController _roomController;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    [Inject]
    private readonly SynchronizeCommunicator _communicator;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private WorldPlayer? _prevTargetPlayer;

    private bool IsOthersProfile => ProfileAvatarLaunchOption.IsOtherProfileAvatar(_appDataHolder);

    protected override void OnStart() => SetupAsync().Forget();

    private async Task SetupAsync()
    {
        await App.Frame.Until(() => !string.IsNullOrEmpty(_communicator.GetOwnerPumloID()) && _avatarManager.IsInitialized.CurrentValue, Lifetime);
        if (IsOthersProfile)
            _matchManager.Match.UpdateCollabUsers([_roomController.ProfileAvatarTargetPumloId], allowVisitor: false, maxVisitorCount: 0);
        // The prepended value makes a choice at once, for avatars that were added before this
        // subscription.
        _avatarManager
            .OnAvatarAdded.Merge(_avatarManager.OnBeforeAvatarRemoved)
            .AsUnitObservable()
            .Prepend(Unit.Default)
            .Subscribe(_ => ChooseMainPlayer())
            .AddTo(this);
    }

    private void ChooseMainPlayer()
    {
        var mine = _avatarManager.FindMyAvatar();
        // A profile has no fallback to the user's own avatar: the target stays null until the
        // profile's avatar is found, and a later event tries again.
        var target = IsOthersProfile ? WithRole(WorldMatchMemberRole.CollabUser) : mine ?? WithRole(WorldMatchMemberRole.Owner);
        if (target is null || target.WorldPlayer == _prevTargetPlayer)
            return;
        // Remembered before the unawaited call below, so another event for this player doesn't
        // start it twice.
        _prevTargetPlayer = target.WorldPlayer;
        // Though hidden, the user's own avatar still moves the camera, so it must not walk to a tapped seat.
        if (IsOthersProfile && mine is not null)
        {
            mine.Root.Position = Vector3.Zero;
            mine.AvatarModerator.Owner.Active = false;
            mine.WorldPlayer.IsLockInput.Value = true;
        }
        _roomController.SetMainPlayerAsync(IsOthersProfile ? WorldMatchMemberRole.CollabUser : _matchManager.Me?.Role, target.WorldPlayer).Forget();
    }

    private SimpleWorldAvatarContext? WithRole(WorldMatchMemberRole role) =>
        _avatarManager.EnumerateAvatars().FirstOrDefault(avatar => avatar.Member.Role == role);
}
