using System.Globalization;

namespace Tesmira.Features;

public enum AvatarEmoteKind
{
    /// <summary>Plays on top of whatever the avatar is doing.</summary>
    GestureEmote,

    /// <summary>A choreography that takes the whole body.</summary>
    WholeEmote,
}

/// <summary>An emote, given by the ids of its animations. Two that play the same from the same slot are equal.</summary>
public sealed record AvatarEmote
{
    public AvatarEmote(int slotIndex, int partsSetId, IEnumerable<int> gestureEmoteAnimationIds)
    {
        SlotIndex = slotIndex;
        PartsSetId = partsSetId;
        GestureEmoteAnimationIds = [.. gestureEmoteAnimationIds];
    }

    public AvatarEmote(int slotIndex, int partsSetId, int wholeEmoteId)
    {
        SlotIndex = slotIndex;
        PartsSetId = partsSetId;
        WholeEmoteId = wholeEmoteId;
        EmoteKind = AvatarEmoteKind.WholeEmote;
    }

    public AvatarEmote(int wholeEmoteId)
        : this(-1, 0, wholeEmoteId) { }

    /// <summary>Its slot on the emote circle, or -1.</summary>
    public int SlotIndex { get; }

    /// <summary>The item that grants it, or 0.</summary>
    public int PartsSetId { get; }
    public AvatarEmoteKind EmoteKind { get; }
    public int WholeEmoteId { get; }
    public IReadOnlyList<int> GestureEmoteAnimationIds { get; } = [];

    /// <summary>Items of whole emotes are named "WE0012_…".</summary>
    public static bool TryParseWholeEmoteId(string? codeName, out int id)
    {
        id = 0;
        return codeName is { Length: >= 7 }
            && codeName.StartsWith(AssetIdPrefix.WholeEmote, StringComparison.Ordinal)
            && int.TryParse(codeName[2..6], CultureInfo.InvariantCulture, out id);
    }

    public bool Equals(AvatarEmote? other) =>
        (SlotIndex, EmoteKind, WholeEmoteId) == (other?.SlotIndex, other?.EmoteKind, other?.WholeEmoteId)
        && GestureEmoteAnimationIds.SequenceEqual(other!.GestureEmoteAnimationIds);

    public override int GetHashCode() => HashCode.Combine(SlotIndex, WholeEmoteId);
}
