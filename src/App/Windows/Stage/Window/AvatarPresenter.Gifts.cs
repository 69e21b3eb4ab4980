namespace Tesmira.Features;

// The gifts of a live, and the gacha's draws as gifts.
public sealed partial class AvatarPresenter
{
    [Authored]
    private readonly GiftManager _giftManager;

    [Inject]
    private readonly LiveGifts _liveGifts;

    [Inject]
    private readonly RoomService _roomService;

    private const float PatienceWithGachaEffect = 5;

    private CancellationTokenSource? _mediaGiftPoller;
    private Task _gachaEffects = Task.CompletedTask;
    private int _nowMediaId;

    /// <summary>Plays a draw as a gift, after the draws before it. Interface and gestures are off meanwhile.</summary>
    /// <param name="showResult">Shows the items with the gift; not awaited beyond the gift's end.</param>
    public Task ShowGachaResultAsync(int itemCount, Func<GiftController, CancellationToken, Task> showResult)
    {
        _gachaEffects = ShowAfterAsync(_gachaEffects);
        return _gachaEffects;

        async Task ShowAfterAsync(Task former)
        {
            await Task.WhenAny(former);
            Lifetime.ThrowIfCancellationRequested();
            SetTouchable(false);
            try
            {
                if (itemCount > 0)
                    await SpawnGachaEffectAndShowResultAsync(itemCount, showResult);
            }
            finally
            {
                if (this != null)
                    SetTouchable(true);
            }
        }
    }

    private void StartGifts() =>
        _liveService.MediaId.SubscribeAwait(async (mediaId, _) => await FollowLiveAsync(mediaId), AwaitOperation.Sequential).AddTo(this);

    private async Task FollowLiveAsync(int mediaId)
    {
        var wasLive = _nowMediaId > 0;
        _nowMediaId = mediaId;
        if (wasLive == mediaId > 0)
            return;
        if (wasLive && _liveGifts.GachaCountInMedia > 0)
            _userAvatarService.FetchUserAvatarsAsync(Lifetime).Forget();
        CancellationTokenSourceHelper.SafeRelease(ref _mediaGiftPoller);
        // The live's owner is told after its id.
        await App.Frame.Yield(Stage.PreLate, Lifetime);
        await _giftManager.DeInit(isGiftInitializing: false, Lifetime);
        if (wasLive)
            return;
        _mediaGiftPoller = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        _liveGifts.Begin(mediaId, _mediaGiftPoller.Token);
    }

    private async Task SpawnGachaEffectAndShowResultAsync(int itemCount, Func<GiftController, CancellationToken, Task> showResult)
    {
        // Gifts wait while the user decorates, and this one would wait with the interface off.
        _roomService.IsBuildMode.Value = false;
        _giftManager.InitForGachaEffectIfNeeded();
        var spawning = _giftManager.GetGiftManagerSpawnCancelToken();
        var coming = _giftManager.Spawn(GiftMotion.CreateForGacha(_liveGifts.GachaCountInMedia), waitOnlyLoadGift: false, spawning);

        // Its download may wait for the network. The user can go on meanwhile.
        await Task.WhenAny(coming, App.Frame.Delay(PatienceWithGachaEffect, spawning));
        if (!coming.IsCompleted)
            SetTouchable(true);
        var gift = await coming;
        SetTouchable(false);
        _liveGifts.CountGacha(itemCount);
        if (gift == null)
            return;
        using var showing = CancellationTokenSource.CreateLinkedTokenSource(spawning, gift.Lifetime);
        try
        {
            await showResult(gift, showing.Token).WaitAsync(showing.Token);
        }
        finally
        {
            // The passes that take expired gifts away rest while the user decorates, as right after a draw.
            gift.DestroyForce();
        }
    }

    private void SetTouchable(bool isOn)
    {
        var observer = Owner.Require<ScreenTouchObserver>();
        observer.SetUiVisible(isOn);
        _avatarEmoteController.Owner.Require<LongPressGesture>().Enabled = isOn;
        _cameraZoomer.Owner.Require<TransformGesture>().Enabled = isOn;
        observer.Enabled = isOn;
    }
}
