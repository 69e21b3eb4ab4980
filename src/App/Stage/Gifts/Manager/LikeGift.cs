/*
 * Counts queued likes and hands them out in small batches. SetupLikeGift empties that count and
 * sets the gift's id, while the counter for entity ids runs on.
 */
namespace Tesmira.Features;

/// <summary>The likes that are yet to fall on stage.</summary>
public sealed class LikeGift
{
    public const int MaxQueueLength = 1000;
    public const int MaxDequeueCountAtOnce = 10;

    private int _entityId;
    private int _queuedCount;

    public MediaGift MediaGift { get; private set; } = new(0, "", "", 0);

    /// <summary>How many of the live's likes have been queued.</summary>
    public int LastLikeGiftCount { get; set; }

    public void SetupLikeGift(int giftId)
    {
        _queuedCount = 0;
        MediaGift = new MediaGift(0, "", "", giftId);
    }

    public void InitializeLastLikeGiftCount(Media? media) => LastLikeGiftCount = media?.Likes ?? 0;

    /// <summary>
    /// Likes beyond the cap are dropped: with 995 queued, 20 more add 5.
    /// </summary>
    public void Enqueue(int count) => _queuedCount += Math.Min(count, MaxQueueLength - _queuedCount);

    public int Dequeue()
    {
        // 25 queued likes leave as 10, 10 and 5, then 0.
        var count = Math.Min(_queuedCount, MaxDequeueCountAtOnce);
        _queuedCount -= count;
        return count;
    }

    public int IncrementEntityId() => ++_entityId;
}
