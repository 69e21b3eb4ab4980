/*
 * Turns a chosen slot or a catalogue item into an emote, and then into a container with its
 * animations. The overloads form a chain: a selection is looked up by item id, the item's names
 * give the animation ids, and the last overload loads them. The unloader is only passed on to the
 * loading calls, so releasing the assets is up to the caller that owns it.
 */
namespace Tesmira.Features;

/// <summary>Finds the emote that an item grants, and loads its animations.</summary>
public sealed class AvatarEmoteLoader(PartsMasterService partsMasterService)
{
    /// <summary>
    /// The item's code name decides the kind: "WE0012_A" gives whole emote 12. With other names,
    /// ids are read from the parts, and those not above 0 are dropped, which may leave a gesture
    /// emote with no animations.
    /// </summary>
    public AvatarEmote CreateAvatarEmote(int slotIndex, PartsSet partsSet) =>
        AvatarEmote.TryParseWholeEmoteId(partsSet.CodeName, out var wholeEmoteId)
            ? new AvatarEmote(slotIndex, partsSet.Id, wholeEmoteId)
            : new AvatarEmote(
                slotIndex,
                partsSet.Id,
                partsSet.Parts.Select(part => MyResources.ParseGestureAnimationId(part.Name)).Where(id => id > 0)
            );

    /// <summary>Null for an item that the catalogue lacks.</summary>
    public async Task<AvatarEmote?> CreatAvatarEmoteAsync(int slotIndex, int partsSetId, CancellationToken cancellationToken) =>
        await partsMasterService.FindPartsSetByIdAsync(partsSetId, cancellationToken) is { } partsSet ? CreateAvatarEmote(slotIndex, partsSet) : null;

    public async Task<AvatarEmote?> CreatAvatarEmoteAsync(SelectedAvatarEmote selected, CancellationToken cancellationToken) =>
        selected.IsValid ? await CreatAvatarEmoteAsync(selected.Index, selected.PartsSetId, cancellationToken) : null;

    /// <summary>
    /// Null means an invalid selection or an unknown item. Missing animations still give a
    /// container, so check IsActiveEmote before playing.
    /// </summary>
    public async Task<AvatarEmoteContainer?> CreateAvatarEmoteContainerAsync(
        SelectedAvatarEmote selected,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    ) =>
        await CreatAvatarEmoteAsync(selected, cancellationToken) is { } emote
            ? await CreateAvatarEmoteContainerAsync(emote, unLoader, cancellationToken)
            : null;

    public Task<AvatarEmoteContainer> CreateAvatarEmoteContainerAsync(
        int slotIndex,
        PartsSet partsSet,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    ) => CreateAvatarEmoteContainerAsync(CreateAvatarEmote(slotIndex, partsSet), unLoader, cancellationToken);

    /// <summary>Animations that are missing are left out.</summary>
    public async Task<AvatarEmoteContainer> CreateAvatarEmoteContainerAsync(
        AvatarEmote emote,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
    {
        if (emote.EmoteKind == AvatarEmoteKind.WholeEmote)
            return new AvatarEmoteContainer(emote, await MyResources.LoadWholeEmoteAnimationAsync(emote.WholeEmoteId, unLoader, cancellationToken));
        // All gestures load at the same time, yet the results keep the order of the ids; OfType
        // then drops the nulls.
        var gestures = await Task.WhenAll(emote.GestureEmoteAnimationIds.Select(LoadGestureAsync));
        return new AvatarEmoteContainer(emote, gestures.OfType<GestureEmoteAnimationParameter>());

        async Task<GestureEmoteAnimationParameter?> LoadGestureAsync(int id) =>
            await MyResources.LoadGestureAnimationAsync(id, unLoader, cancellationToken) is { } animation ? new(id, animation) : null;
    }
}
