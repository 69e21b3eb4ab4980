/*
 * Turns an item into a playable emote: the ids of the animations are read from the names of its
 * parts, and the animations are loaded side by side.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>Makes emotes ready to be played.</summary>
public sealed class AvatarEmoteLoader(PartsMasterService partsMasterService)
{
    private const string GestureAnimation = "GestureAnimation";

    /// <summary>The emote that an item grants; null for an item that grants none.</summary>
    public async Task<AvatarEmoteContainer?> CreateAvatarEmoteContainerAsync(
        int partsSetId,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
    {
        var partsSet = await partsMasterService.FindPartsSetByIdAsync(partsSetId, cancellationToken);
        // GestureAnimation12 gives the id 12; anything but a whole number after the prefix makes
        // int.Parse throw. An unknown item has no parts and so ends in null.
        var animations = await Task.WhenAll(
            (partsSet?.Parts ?? [])
                .Where(static part => part.Name.StartsWith(GestureAnimation, StringComparison.Ordinal))
                .Select(part => int.Parse(part.Name.AsSpan(GestureAnimation.Length), CultureInfo.InvariantCulture))
                .Select(id => MyResources.LoadGestureAnimationAsync(id, unLoader, cancellationToken))
        );
        // Animations that came back as null are dropped, and the emote is made of the rest.
        var loaded = animations.OfType<AnimationParameter>().ToArray();
        return loaded.Length == 0 ? null : new AvatarEmoteContainer(partsSetId, loaded);
    }
}
