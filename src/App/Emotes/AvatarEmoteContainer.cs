namespace Tesmira.Features;

/// <summary>An emote that is ready to be played.</summary>
/// <param name="PartsSetId">The item that grants it.</param>
/// <param name="GestureEmoteAnimations">What is played, all at once.</param>
public sealed record AvatarEmoteContainer(int PartsSetId, IReadOnlyList<AnimationParameter> GestureEmoteAnimations);
