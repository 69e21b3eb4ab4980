/*
 * Lets players enter the harbour's view once the avatar list is filled and the player is ready.
 * Those present enter in sequence, except that anyone out fishing is left to EnterOnReturn, which
 * waits without holding up the rest. Later arrivals come through ProcessNewAvatar.
 */
namespace Tesmira.Fishing;

/// <summary>Brings the players aboard: one after another those who are already in the game, later ones as they join.</summary>
[Needs(typeof(MarinaAvatarView))]
public sealed class MarinaAvatarPresenter : SynchronizedViewBase
{
    private const float NewAvatarTimeoutSeconds = 30;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    private MarinaAvatarView View => Owner.Require<MarinaAvatarView>();

    public override async Task InitWithBindData(object? bindData)
    {
        await App.Frame.Until(() => _playerAvatars.MakeAvatarList(false).Count > 0 && _playerManager.GetIsPlayerReady(), Lifetime);
        // Subscribed before the loop, whose awaits take time, so that nobody who joins or leaves
        // meanwhile is missed.
        _playerAvatars.PlayerExit.Subscribe(_ => View.OnPlayerExit()).AddTo(this);
        _playerAvatars.PlayerAvatarAppearanceSubject.Subscribe(id => ProcessNewAvatar(id).Forget()).AddTo(this);
        foreach (var id in _playerManager.GetExistsPlayersPumloIds())
            if (IsOutFishing(id))
                EnterOnReturn(id).Forget();
            else
                await View.OnPlayerEnter(id);
    }

    public async Task ProcessNewAvatar(string pumloId)
    {
        // An avatar can appear before its player is listed. After 30 seconds without a listing, it
        // is dropped.
        if (await App.Frame.Until(() => _playerManager.GetExistsPlayersPumloIds().Contains(pumloId), NewAvatarTimeoutSeconds, Lifetime))
            await EnterOnReturn(pumloId);
    }

    private bool IsOutFishing(string pumloId) =>
        _playerManager.GetVodoPlayerById(pumloId) is { MatchStatus: var status } && PlayerManager.IsFishingStatus(status);

    /// <summary>Whoever joins during a trip waits on the deck, where the others mustn't stand too.</summary>
    private async Task EnterOnReturn(string pumloId)
    {
        // A player who can no longer be found doesn't count as fishing, so the wait ends for them
        // too. The check below then keeps out the missing and the inactive.
        await App.Frame.Until(() => !IsOutFishing(pumloId), Lifetime);
        if (_playerManager.GetVodoPlayerById(pumloId) is { MatchStatus: not MatchStatus.InActive })
            await View.OnPlayerEnter(pumloId);
    }
}
