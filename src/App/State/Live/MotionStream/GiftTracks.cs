using Nobrin.Tesmira.Sarnet;
using Gift = Nobrin.Tesmira.Sarnet.GiftTrack.Types.Gift;

namespace Tesmira.Features;

/// <summary>The samples of gifts on stage that the next packet will carry.</summary>
public sealed class GiftTrackBuilder
{
    private const int MaxGiftQueueSize = 100;
    private readonly Queue<Gift> _gifts = [];
    private int _divideNum;

    public bool IsDirty { get; private set; }

    public void EnqueueGiftMotion(Gift gift)
    {
        _gifts.EnqueueWithLimit(gift, MaxGiftQueueSize);
        IsDirty = true;
    }

    /// <param name="divideNum">How many further packets it takes until every gift has been sent once.</param>
    public void SetGiftDivideNum(int divideNum)
    {
        IsDirty |= divideNum != _divideNum;
        _divideNum = divideNum;
    }

    public GiftTrack Build()
    {
        var track = new GiftTrack { DivideNum = _divideNum, GiftList = { _gifts } };
        _gifts.Clear();
        IsDirty = false;
        return track;
    }

    public void Clear()
    {
        _gifts.Clear();
        _divideNum = 0;
        IsDirty = false;
    }
}

/// <summary>The received samples of gifts, oldest first.</summary>
public sealed class GiftTrackConsumer
{
    private const int MaxQueueSize = 200;
    private readonly Queue<Gift> _gifts = [];
    private int _divideNum;

    public void Enqueue(GiftTrack giftTrack)
    {
        foreach (var gift in giftTrack.GiftList)
            _gifts.EnqueueWithLimit(gift, MaxQueueSize);
        _divideNum = giftTrack.DivideNum;
    }

    public int GetGiftCount() => _gifts.Count;

    public Gift DequeueGift() => _gifts.Dequeue();

    public int GetGiftDivideNum() => _divideNum;

    public void Clear()
    {
        _gifts.Clear();
        _divideNum = 0;
    }
}
