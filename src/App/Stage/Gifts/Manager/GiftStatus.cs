namespace Tesmira.Features;

/// <summary>One received gift, from its queue until it leaves the stage.</summary>
/// <param name="receivedNumFromSameUser">How many of this kind its sender has sent, this one included; 0 on a viewer.</param>
public sealed class GiftStatus(MGift gift, GiftMotion syncData, int receivedNumFromSameUser)
{
    public string UserId => syncData.PumloId;
    public string UserName => syncData.UserName;
    public MGift Gift => gift;
    public GiftMotion SyncData => syncData;
    public int ReceivedNumFromSameUser => receivedNumFromSameUser;
    public bool IsEquipGift => gift.IsEquipGift;

    /// <summary>Its running number among its kind or group, from 1, which decides its slot; 0 until it has been on stage.</summary>
    public int Number { get; set; }

    /// <summary>Whether it has been on another stage. There it is again, without a fall or a sound, as if it had come along.</summary>
    public bool HasMoved { get; set; }

    /// <summary>When a gift ends whose wearer has left the stage, in seconds of <see cref="App.Time"/>; null before that.</summary>
    public double? EndsAt { get; set; }

    /// <summary>Completes when the gift is on stage, and is cancelled if the gift is discarded before that.</summary>
    public TaskCompletionSource<GiftController> InstantiateTask { get; } = new();
}
