namespace Tesmira.Features;

/// <summary>The banners that wait for a lane: the high tier first, and each tier in order of arrival.</summary>
public sealed class GiftHighlightLaneManager
{
    private readonly Queue<GiftHighlight> _highTierQueue = [];
    private readonly Queue<GiftHighlight> _commonQueue = [];
    private readonly Subject<Unit> _onEnqueue = new();

    public Observable<Unit> OnEnqueue => _onEnqueue;

    public void Enqueue(GiftHighlight giftHighlight)
    {
        if (giftHighlight.Priority > 0)
            _highTierQueue.Enqueue(giftHighlight);
        else if (giftHighlight.Priority == 0)
            _commonQueue.Enqueue(giftHighlight);
        _onEnqueue.OnNext(Unit.Default);
    }

    public GiftHighlight? Dequeue() => _highTierQueue.TryDequeue(out var next) || _commonQueue.TryDequeue(out next) ? next : null;
}

/// <summary>Turns the chat's gift messages into banners on the owner's screen.</summary>
public sealed class GiftHighlightPresenter(ChatService chatService, RoomService roomService)
{
    private readonly GiftHighlightLaneManager _waiting = new();

    public void Initialize(GiftHighlightUiToolKitLayerView view, CancellationToken cancellationToken)
    {
        roomService.IsBuildMode.Subscribe(isBuildMode => view.SetVisibility(!isBuildMode)).RegisterTo(cancellationToken);
        chatService
            .OnAddData.Where(static data => data is { ContentType: ChatContentType.Gift, IsResent: false, GiftDetail.ShowHighlight: true })
            .Select(static data => new GiftHighlight(
                data.Nickname,
                data.IconUrl,
                data.GiftDetail.Name,
                data.GiftDetail.GiftIconUrl,
                data.GiftDetail.HighlightPriority,
                data.GiftDetail.Amount
            ))
            .Subscribe(_waiting.Enqueue)
            .RegisterTo(cancellationToken);
        _waiting
            .OnEnqueue.Merge(view.LaneStatusChanged)
            .Subscribe(_ =>
            {
                if (view.IsEmptyLaneExists && _waiting.Dequeue() is { } highlight)
                    view.SlideInGiftHighlightAsync(highlight, cancellationToken).Forget();
            })
            .RegisterTo(cancellationToken);
    }
}
