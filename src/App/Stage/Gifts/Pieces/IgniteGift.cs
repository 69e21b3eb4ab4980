/*
 * Sends events into the gift's GiftEvents, from which GrowingGift takes its growth. SetUp goes
 * through the authored senders only where the gift has authority: self-spawning ones fire at once,
 * the others wait for a collision that FiresAt accepts. Waiting senders share one set of
 * subscriptions, so the first hit on one disarms them all.
 */
namespace Tesmira.Features;

/// <summary>Feeds growing gifts: when it appears, or once when a piece hits something.</summary>
public sealed class IgniteGift : GiftBehaviour
{
    private readonly CompositeDisposable _collisionSubscriptions = [];

    [Authored]
    private readonly List<SendEventObject> _sendIgniteEventObjects = [];

    protected override bool SetUp()
    {
        foreach (var sender in Gift.HasAuthority ? _sendIgniteEventObjects : [])
            if (sender.IsSelfSpawn)
                Fire(sender);
            else
                sender
                    .IgniteObject.GetOrAdd<GiftCollisionDetector>()
                    .OnCollisionEnter.Where(other => sender.FiresAt(other.Owner.Name))
                    .Subscribe(_ => Fire(sender))
                    .AddTo(_collisionSubscriptions);
        return true;
    }

    protected override void OnDestroy() => _collisionSubscriptions.Dispose();

    private void Fire(SendEventObject sender)
    {
        // GrowingGift looks for the name of IgniteObject in its own list, so a renamed object no
        // longer feeds it.
        Gift.GiftEvents.OnNext(new GiftEvent(sender.IgniteObject, sender.Value));
        // Clear, unlike Dispose, leaves the set usable: senders listed after a self-spawning one
        // can still subscribe.
        _collisionSubscriptions.Clear();
    }

    public sealed class SendEventObject
    {
        [Authored]
        public int Value { get; set; }

        [Authored]
        public bool IsSelfSpawn { get; set; }

        [Authored]
        public bool IsCollidingHead { get; set; }

        [Authored]
        public bool IsCollidingHip { get; set; }

        [Authored]
        public bool IsCollidingGiftTable { get; set; }

        [Authored]
        public string OtherTargetGiftColliderName { get; set; } = "";

        [Authored]
        public SceneObject IgniteObject { get; set; }

        /// <summary>
        /// Target name and flags must both agree. With no flag set, the flags let any name pass;
        /// with head and hip set, either collider will do.
        /// </summary>
        internal bool FiresAt(string name) =>
            (OtherTargetGiftColliderName == "" || OtherTargetGiftColliderName == name)
            && (
                !(IsCollidingHead || IsCollidingHip || IsCollidingGiftTable)
                || (IsCollidingHead && name == GiftController.HeadColliderName)
                || (IsCollidingHip && name == GiftController.HipColliderName)
                || (IsCollidingGiftTable && name == GiftController.GiftTableName)
            );
    }
}
