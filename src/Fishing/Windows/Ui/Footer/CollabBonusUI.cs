/*
 * Keeps the row of faces in step with the server's list of players and plays the outcome when one
 * of them uses the bonus. UpdateCollabBonusPlayer hides the faces that have left the list and
 * assigns items to new ones. A tap goes through UseBonus to the server, whose answer reaches
 * ShowCollabBonusResult. Both paths share the CollabBonusItem objects: IsTaken says whether an
 * item is in use, and TargetPumloId outlives it so that the result can still find the face.
 */
namespace Tesmira.Fishing;

/// <summary>Shows who may still use the collab bonus, lets the player use theirs, and plays the result for everybody.</summary>
public sealed class CollabBonusUI : Component
{
    [Inject]
    private readonly DownloadImageManager _downloadImageManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly VodoDedicatedGameService _dedicatedGameService;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly VodoFooter _footer;

    [Inject]
    private readonly StageObjects _stage;

    [Authored]
    private readonly Image _resultAvatarImage;

    [Authored]
    private readonly Animator _resultAnimator;

    [Authored]
    private readonly TextGraphic _resultText;

    [Authored]
    private readonly List<CollabBonusItem> _collabBonusItem = [];

    [Authored]
    private readonly GameButton _collabBonusButton;

    [Authored]
    private readonly SceneObject _collabBonusRoot;

    private readonly Subject<string> _clicks = new();

    public bool IsShowCollabBonusResult { get; private set; }

    /// <summary>Emits the player's id when they use their bonus.</summary>
    public Observable<string> OnCollabBonusClickAsObservable => _clicks;

    private string Self => _playerManager.GetSelfVodoPlayerPumloId();

    public async Task UpdateCollabBonusPlayer(CollabBonusButtonList? list)
    {
        var players = list?.Players ?? [];
        _collabBonusRoot.Active = players.Count > 0;
        // The button works only while this device's own player is in the list; a null list counts
        // as empty and disables it.
        _collabBonusButton.SetEnabled(players.Exists(player => player.UserId == Self));
        // Hiding comes first, because it frees items that the new players may need.
        foreach (var item in _collabBonusItem.Where(item => !players.Exists(player => player.UserId == item.TargetPumloId)))
            item.Hide();
        await Task.WhenAll(players.Select(AddCollabBonusPlayer));
    }

    public async Task ShowCollabBonusResult(CollabBonusUpdateResponse response)
    {
        if (!response.Success)
        {
            // UseBonus disabled the button when it was tapped. A failed use must give it back, but
            // only to the player who tried.
            if (response.UserId == Self)
                _collabBonusButton.SetEnabled(true);
            return;
        }
        IsShowCollabBonusResult = true;
        try
        {
            await PlayResultAsync(response);
        }
        finally
        {
            IsShowCollabBonusResult = false;
        }
    }

    protected override void OnCreate() => _collabBonusButton.Taps().Subscribe(_ => UseBonus()).AddTo(this);

    private void UseBonus()
    {
        // Disabled before anything is sent, so that a second tap can't send the same use again.
        _collabBonusButton.SetEnabled(false);
        _soundManager.PlaySE(VodoSoundNames.SeBankWallet01);
        _clicks.OnNext(Self);
        _dedicatedGameService.SendKeyValueParam("collab_bonus_update", Self);
    }

    private CollabBonusItem? ItemOf(string? pumloId) => _collabBonusItem.Find(item => item.TargetPumloId == pumloId);

    private async Task AddCollabBonusPlayer(CollabBonusPlayer player)
    {
        // Prefers the item that already belongs to this player, then a free one. False sorts
        // before true, so MinBy picks an item that has never had a user before one that still
        // remembers somebody, which keeps that face for a late result.
        var item = ItemOf(player.UserId) ?? _collabBonusItem.Where(static item => !item.IsTaken).MinBy(static item => item.TargetPumloId is not null);
        // An item that is already taken belongs to a player who is on show, so a repeated list
        // doesn't load the face or play its entrance again. With no free item, the player is left
        // out.
        if (item == null || item.IsTaken)
            return;
        // Removes the face of the last player, in case the new one doesn't load.
        if (item.TargetPumloId != player.UserId)
            item.CollabAvatarIcon.Sprite = null;
        // Must come before the await: the calls from UpdateCollabBonusPlayer overlap, and the next
        // player would otherwise choose the same item.
        item.Take(player.UserId);
        await _downloadImageManager.AttachSprite(item.CollabAvatarIcon, player.IconUrl, item.CollabAvatarIcon.AcquireExclusiveToken());
        // The item may have been hidden or destroyed during the download, and must not reappear
        // then.
        if (item != null && item.IsTaken)
            item.Appear();
    }

    private async Task PlayResultAsync(CollabBonusUpdateResponse response)
    {
        var item = ItemOf(response.UserId);
        _resultText.Text = $"{response.DiffBossGaugePercent}%UP";
        // Finds the face even if an update has already hidden the item. Without an item, the
        // result plays without a picture.
        _resultAvatarImage.Sprite = item != null ? item.CollabAvatarIcon.Sprite : null;
        if (item != null)
            item.Hide();
        _soundManager.PlaySE(VodoSoundNames.SeCollaboBonus01, delay: 0.1f).Forget();
        await _resultAnimator.ShowOnce(Lifetime);
        // The medals in the response are those of the player who used the bonus, so the footer
        // changes only where that player's game is being shown, and only during the campaign.
        if (_playerManager.GetMonitorPlayerPumloId() != response.UserId || !_playerManager.IsMonitorPlayerInCampaign)
            return;
        _footer.SetMedalNum(response.Medal, isImmediate: false);
        var coins = _stage.CoinGetParticles[0];
        coins.Owner.Active = true;
        await App.Frame.Until(() => !coins.IsPlaying, Lifetime);
        coins.Owner.Active = false;
    }
}

/// <summary>One face in the row. It still knows its user after it has been hidden, for the result that may follow.</summary>
public sealed class CollabBonusItem : Component
{
    private Tween? _tween;

    [Authored]
    public Image CollabAvatarIcon { get; private set; }

    public string? TargetPumloId { get; private set; }
    public bool IsTaken { get; private set; }

    public void Take(string? pumloId)
    {
        TargetPumloId = pumloId;
        IsTaken = true;
    }

    public void Appear()
    {
        // Finishes a running Hide first. Its last step switches the object off, and would
        // otherwise do so after the next line has switched it on.
        _tween?.Complete();
        Owner.Active = true;
        _tween = Owner.ScaleTo(new Vector3(1.1f), 0.2f);
    }

    public void Hide()
    {
        // Frees the item at once, half a second before it has shrunk away. TargetPumloId stays as
        // it is.
        IsTaken = false;
        _tween?.Complete();
        _tween = Owner.ScaleTo(new Vector3(0.2f), 0.5f).Then(() => Owner.Active = false);
    }
}
