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
        _playerAvatars.PlayerExit.Subscribe(_ => View.OnPlayerExit()).AddTo(this);
        _playerAvatars.PlayerAvatarAppearanceSubject.Subscribe(id => ProcessNewAvatar(id).Forget()).AddTo(this);
        foreach (var id in _playerManager.GetExistsPlayersPumloIds())
            await View.OnPlayerEnter(id);
    }

    public async Task ProcessNewAvatar(string pumloId)
    {
        if (await App.Frame.Until(() => _playerManager.GetExistsPlayersPumloIds().Contains(pumloId), NewAvatarTimeoutSeconds, Lifetime))
            await View.OnPlayerEnter(pumloId);
    }
}
