namespace Tesmira.Features;

/// <summary>What a gift has decided on the owner's device. The numbers are sent to viewers.</summary>
public enum GiftAttribute
{
    SpawnPosition,
    QuestionBoard,
    RandomAppear,
    Transform,
    Growing,
    Riddle,
    Caption,
    Upgrade,
    Schedule,
    GachaResult,
}

/// <summary>The record from which a gift is spawned, and in which a viewer's gift gets the owner's state.</summary>
public sealed class GiftMotion
{
    // Queues are sorted by entity id. With these offsets, gacha results and likes wait behind all gifts that the server has numbered.
    public const int GachaEffectEntityIdOffset = 2_000_000;
    public const int LikeGiftIdOffset = 3_000_000;
    public const int GachaResultGiftId = 1337;

    /// <summary>Far from the server's numbers, so that a developer's gift is never taken for a paid one.</summary>
    private const int DebugEntityIdOffset = 1_000_000;

    private static readonly AppLocal<System.Runtime.CompilerServices.StrongBox<int>> DebugGiftGenerateCount = new(static () => new());

    private int[] _statuses = [.. Enumerable.Repeat(-1, (int)GiftAttribute.GachaResult + 1)];

    /// <summary>Identifies this gift on all devices.</summary>
    public int EntityId { get; init; }

    public int GiftId { get; init; } = -1;

    /// <summary>The sender.</summary>
    public string PumloId { get; init; } = "";

    public string UserName { get; init; } = "";

    /// <summary>Who wears it; empty for nobody.</summary>
    public string TargetPumloId { get; set; } = "";

    public float LifeTime { get; set; } = -1;
    public List<ChildObjectTransform> ChildObjectTransforms { get; private set; } = [];
    public List<ChildObjectParticleSystem> ChildObjectParticleSystems { get; private set; } = [];

    /// <summary>What the gift has decided on the owner's device; -1 where nothing is decided.</summary>
    public int this[GiftAttribute attribute]
    {
        get => _statuses[(int)attribute];
        set => _statuses[(int)attribute] = value;
    }

    public static GiftMotion Create(MediaGift mediaGift) =>
        new()
        {
            EntityId = mediaGift.MediaGiftId,
            GiftId = mediaGift.GiftId,
            PumloId = mediaGift.SentByPumloId,
            UserName = mediaGift.SenderName,
        };

    public static GiftMotion CreateLikeGift(MediaGift mediaGift, int likeCount) =>
        Create(mediaGift with { MediaGiftId = LikeGiftIdOffset + likeCount });

    public static GiftMotion CreateForGacha(int count) => new() { EntityId = GachaEffectEntityIdOffset + count, GiftId = GachaResultGiftId };

    public static GiftMotion DebugGiftCreate(MGift mGift) =>
        new()
        {
            EntityId = DebugEntityIdOffset + ++DebugGiftGenerateCount.Value.Value,
            GiftId = mGift.Id,
            UserName = Environment.UserName,
        };

    /// <summary>Copies everything that can change during a gift's life.</summary>
    public void CopyFrom(GiftMotion newer)
    {
        LifeTime = newer.LifeTime;
        _statuses = newer._statuses;
        ChildObjectTransforms = newer.ChildObjectTransforms;
        ChildObjectParticleSystems = newer.ChildObjectParticleSystems;
    }

    public readonly record struct ChildObjectTransform(int Index, Vector3 Position, Vector3 RotationEuler);

    public readonly record struct ChildObjectParticleSystem(int Index, uint RandomSeed);
}
