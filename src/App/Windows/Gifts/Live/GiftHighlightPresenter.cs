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

/// <summary>Shows banners for the gifts of a live, in order of their tier.</summary>
public sealed class GiftHighlightPresenter(ChatService chatService)
{
    private readonly GiftHighlightLaneManager _waiting = new();

    /// <summary>The gifts that the chat announces. Only the owner's program follows it.</summary>
    public Observable<GiftHighlight> FromChat =>
        chatService
            .OnAddData.Where(static data => data is { ContentType: ChatContentType.Gift, IsResent: false, GiftDetail.ShowHighlight: true })
            .Select(static data => new GiftHighlight(
                data.Nickname,
                data.IconUrl,
                data.GiftDetail.Name,
                data.GiftDetail.GiftIconUrl,
                data.GiftDetail.HighlightPriority,
                data.GiftDetail.Amount
            ));

    public void Initialize(GiftHighlightUiToolKitLayerView view, Observable<GiftHighlight> gifts, CancellationToken cancellationToken)
    {
        gifts.Subscribe(_waiting.Enqueue).RegisterTo(cancellationToken);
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
