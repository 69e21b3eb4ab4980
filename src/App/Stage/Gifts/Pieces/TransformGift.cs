namespace Tesmira.Features;

/// <summary>Swaps pieces for others when they hit something.</summary>
public sealed class TransformGift : GiftBehaviour
{
    [Authored]
    private readonly List<Swap> _swaps = [];

    public override GiftAttribute? Attribute => GiftAttribute.Transform;

    protected override bool SetUp()
    {
        foreach (var (index, swap) in Gift.HasAuthority ? _swaps.Index() : [])
        {
            var detector = swap.BeforeGift.Owner.GetOrAdd<GiftCollisionDetector>();
            detector.OnCollisionEnter.Subscribe(other => Hit(index, other)).AddTo(this);
            detector.OnTransformOtherGift.Subscribe(name => UpdateTransformGiftStatus(index, name)).AddTo(this);
        }
        return true;
    }

    protected override void Advance(int status)
    {
        for (var i = Math.Max(Status, 0); i <= status && i < _swaps.Count; i++)
            Show(_swaps[i]);
        Gift.SnapToNextPose();
    }

    private static void Show(Swap swap)
    {
        swap.AfterGift.LocalPosition = swap.BeforeGift.Owner.LocalPosition;
        swap.BeforeGift.Owner.Active = false;
        swap.AfterGift.Active = true;
    }

    private void Hit(int index, Collider other)
    {
        var body = other.Body;
        var hasChanged = UpdateTransformGiftStatus(index, other.Owner.Name);
        if (body != null && body.Owner != other.Owner && (hasChanged || UpdateTransformGiftStatus(index, body.Owner.Name)))
            // This piece is no longer active when the other one gets the collision, so the other one is notified here.
            other.Owner.Get<GiftCollisionDetector>()?.OnTransformOtherGift.OnNext(_swaps[index].BeforeGift.Owner.Name);
    }

    private bool UpdateTransformGiftStatus(int index, string otherName)
    {
        var swap = _swaps[index];
        var isTarget = otherName switch
        {
            GiftController.HeadColliderName => swap.IsTargetHeadCollider,
            GiftController.HipColliderName => swap.IsTargetHipCollider,
            GiftController.GiftTableName => swap.IsTargetGiftTableCollider,
            _ => true,
        };
        if (!isTarget || (swap.OtherTargetGiftName != "" && swap.OtherTargetGiftName != otherName))
            return false;
        Show(swap);
        Status = index;
        return true;
    }

    public sealed class Swap
    {
        [Authored]
        public Collider BeforeGift { get; set; }

        [Authored]
        public SceneObject AfterGift { get; set; }

        [Authored]
        public bool IsTargetHeadCollider { get; set; }

        [Authored]
        public bool IsTargetHipCollider { get; set; }

        [Authored]
        public bool IsTargetGiftTableCollider { get; set; }

        /// <summary>The name of the only object whose hit counts; empty for any.</summary>
        [Authored]
        public string OtherTargetGiftName { get; set; } = "";
    }
}

/// <summary>Tells a gift what one of its pieces hits.</summary>
public sealed class GiftCollisionDetector : Component
{
    public Subject<Collider> OnCollisionEnter { get; } = new();

    /// <summary>The name of another gift's piece that has changed by hitting this one.</summary>
    public Subject<string> OnTransformOtherGift { get; } = new();

    protected override void OnContact(in Contact contact)
    {
        if (contact is { Phase: ContactPhase.Began, IsTrigger: false })
            OnCollisionEnter.OnNext(contact.Other);
    }
}
