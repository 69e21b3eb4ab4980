/*
 * Pairs the description of an emote with its loaded animations, ready to be played. Each
 * constructor fills the property for one kind and leaves the other null or empty, and
 * IsActiveEmote tests the one that matches the emote's kind. A container may therefore exist
 * without being playable.
 */
namespace Tesmira.Features;

/// <summary>An emote with those of its animations that could be loaded.</summary>
public sealed class AvatarEmoteContainer
{
    /// <summary>
    /// The kind comes from the emote, not from the constructor used: a whole emote passed here
    /// would have no sequence and never count as playable.
    /// </summary>
    public AvatarEmoteContainer(AvatarEmote avatarEmote, IEnumerable<GestureEmoteAnimationParameter> gestures)
    {
        AvatarEmote = avatarEmote;
        GestureEmoteAnimationParameters = [.. gestures];
    }

    public AvatarEmoteContainer(AvatarEmote avatarEmote, AvatarSequenceAnimationParameter? sequence)
    {
        AvatarEmote = avatarEmote;
        WholeEmoteAnimationParameter = sequence;
    }

    public AvatarEmote AvatarEmote { get; }
    public AvatarSequenceAnimationParameter? WholeEmoteAnimationParameter { get; }

    /// <summary>They play all at once.</summary>
    public IReadOnlyList<GestureEmoteAnimationParameter> GestureEmoteAnimationParameters { get; } = [];

    public int SlotIndex => AvatarEmote.SlotIndex;
    public AvatarEmoteKind EmoteKind => AvatarEmote.EmoteKind;

    /// <summary>Whether it can be played.</summary>
    public bool IsActiveEmote =>
        EmoteKind == AvatarEmoteKind.WholeEmote ? WholeEmoteAnimationParameter != null : GestureEmoteAnimationParameters.Count > 0;
}

public sealed record GestureEmoteAnimationParameter(int AnimationId, AnimationParameter Animation);

/// <summary>The request to play an emote.</summary>
public readonly record struct PlayAvatarEmoteParameter(AvatarEmoteContainer AvatarEmoteContainer)
{
    public AvatarEmoteKind EmoteKind => AvatarEmoteContainer.EmoteKind;
}
