using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>
/// Loads all that a look needs, side by side. Ends with an <see cref="InvalidPartException"/> that names the part without
/// which the avatar cannot be shown.
/// </summary>
internal sealed class LookLoader(Original original, AssetBundleMemoryUnLoader unLoader, CreatorItems creatorItems, CancellationTokenSource loading)
{
    private readonly List<Texture> _ownPictures = [];
    private readonly CancellationToken _cancellationToken = loading.Token;

    public async Task<LoadedLook> LoadAsync(IReadOnlyList<Part> look)
    {
        var parts = look.Where(part => part.Name != Part.Blank && part.Slot is not (Slot.Background or Slot.Floor)).ToList();
        var meshes = await WithoutExcludedAsync(parts.Where(HasMeshOfItsOwn));
        var skin = LoadSkinAsync(Part.GetPartBySlot(Slot.Rearhead, meshes));
        var loaded = Task.WhenAll(meshes.Select(part => LoadPartAsync(part, part.Name)));
        var mouth = LoadMouthAsync(parts.Find(part => part.Slot == Slot.FaceMouth));
        var contacts = Task.WhenAll(parts.Where(part => part.Slot is Slot.ColorContact or Slot.MonoContact).Select(LoadColorContactAsync));
        var decals = LoadDecalsAsync(parts, mouth);
        var breast = LoadBreastAsync(parts.Find(part => part.Slot == Slot.Trunk));
        var heelSoles = Task.WhenAll(
            parts.Where(part => part.Slot is Slot.Shoes or Slot.Trunk).Select(part => LoadAsync<HeelSoleParameter>("HeelSole", part.Name))
        );
        var springs = LoadSpringsAsync(meshes);
        await Task.WhenAll(skin, loaded, mouth, contacts, decals, breast, heelSoles, springs);
        var (mouthPart, mouthShape) = await mouth;
        return new LoadedLook
        {
            Parts = mouthPart is { } worn ? [.. await loaded, worn] : await loaded,
            Skin = await skin,
            Mouth = mouthShape,
            ColorContacts = await contacts,
            Breast = await breast,
            HeelSole = (await heelSoles).FirstOrDefault(sole => sole is not null),
            Springs = await springs,
            Decals = await decals,
            OwnPictures = _ownPictures,
        };
    }

    private static bool HasMeshOfItsOwn(Part part) =>
        part.Slot is not (Slot.ColorContact or Slot.MonoContact or Slot.FaceMouth or Slot.AvatarEmote or Slot.BeardDecal or Slot.BeardMesh)
        && !IsDecal(part);

    private static bool IsDecal(Part part) => part.Slot.StartsWith(Slot.PrefixDecal, StringComparison.Ordinal);

    /// <summary>The parts without those that another one of them forbids.</summary>
    private async Task<IReadOnlyList<Part>> WithoutExcludedAsync(IEnumerable<Part> parts)
    {
        var all = parts.ToArray();
        var exclusions = await Task.WhenAll(all.Select(part => LoadAsync<PartExclusionParameter>("PartExclusion", part.Name)));
        var excluded = exclusions.SelectMany(exclusion => exclusion?.GetExcludePartPrefixes() ?? []).ToHashSet();
        return [.. all.Where(part => !excluded.Any(prefix => part.Name.StartsWith(prefix, StringComparison.Ordinal)))];
    }

    private async Task<LoadedPart> LoadPartAsync(Part part, string meshName)
    {
        var colors = MyResources.LoadAvatarColorsAsync(original, part.Slot, part.Name, unLoader, _cancellationToken);
        var scroll = MyResources.LoadAvatarColorsAsync(original, part.Slot, part.Name + "_UVScroll", unLoader, _cancellationToken);
        var tones = MyResources.LoadAvatarHairToneColorsAsync(original, part.Slot, part.Name, unLoader, _cancellationToken);
        var adjust = LoadAsync<AdjustTransformParameter>("AdjustTransform", part.Name);
        var template = await MyResources.LoadAvatarPartAsync(original, part.Slot, meshName, unLoader, _cancellationToken) ?? throw Missing(part.Name);
        return new LoadedPart(part, template)
        {
            Colors = CostumeColors.Parse((await colors)?.Text),
            UvScrollColors = CostumeColors.Parse((await scroll)?.Text),
            HairToneColors = HairToneColors.Parse((await tones)?.Text),
            AdjustTransform = await adjust,
            CreatorVariants = part.IsCreator ? await creatorItems.LoadAsync(part, _ownPictures, _cancellationToken) : null,
            Pictures = await LoadPicturesAsync(part, template),
        };
    }

    /// <summary>Some things have other pictures for their other colours.</summary>
    private async Task<IReadOnlyDictionary<Texture, Texture>> LoadPicturesAsync(Part part, ObjectTemplate template)
    {
        var pictures = new Dictionary<Texture, Texture>();
        if (part.Texture is "" or "0001" || part.Slot is Slot.FaceEyes or Slot.Hair or Slot.Eyebrows or Slot.Rearhead)
            return pictures;
        foreach (var material in template.Root.GetAllBelow<Renderer>(inactiveToo: true).SelectMany(renderer => renderer.SharedMaterials))
            if (
                material.GetTexture(PartColors.PictureOf(material)) is { } picture
                && await MyResources.LoadTextureAsync(original, part.Slot, picture.Name, part.Texture, unLoader, _cancellationToken) is { } other
            )
                pictures[picture] = other;
        return pictures;
    }

    private async Task<ApplySkinColor> LoadSkinAsync(Part? rearhead) =>
        await SkinColor.GetApplySkinColorAsync(rearhead, unLoader, _cancellationToken)
        ?? throw Missing(rearhead == null ? "no head" : $"{rearhead.Name}, skin '{rearhead.Texture}'");

    private async Task<(LoadedPart? Part, FaceMouthParameter? Shape)> LoadMouthAsync(Part? mouth)
    {
        if (mouth == null)
            return default;
        var shape = await LoadAsync<FaceMouthParameter>("FaceMouth", mouth.Name) ?? throw Missing(mouth.Name);
        return (await LoadPartAsync(mouth, shape.FaceMouthMeshName), shape);
    }

    private async Task<ColorContactParameter> LoadColorContactAsync(Part part)
    {
        var contact = await LoadAsync<ColorContactParameter>("ColorContact", part.Name) ?? throw Missing(part.Name);
        if (part.Texture is not ("" or "0001"))
            (contact.Tex, contact.Tex2) = (await InColorAsync(contact.Tex), await InColorAsync(contact.Tex2));
        return contact;

        async Task<Texture?> InColorAsync(Texture? lens) =>
            lens == null
                ? null
                : await MyResources.LoadTextureAsync(original, Slot.ColorContact, lens.Name, part.Texture, unLoader, _cancellationToken) ?? lens;
    }

    private async Task<FaceDecals?> LoadDecalsAsync(IReadOnlyList<Part> parts, Task<(LoadedPart?, FaceMouthParameter?)> mouth)
    {
        var decals = await Task.WhenAll(
            parts
                .Where(IsDecal)
                .Select(part => LoadDecalAsync("Decal", part.Name, part))
                .Concat(parts.Where(part => part.Slot == Slot.BeardDecal).Select(part => LoadDecalAsync("Beard", part.Name, part)))
        );
        if (await mouth is ({ } mouthPart, { LipStickParamName: not "" } shape))
            decals = [.. decals, await LoadDecalAsync("Lipstick", shape.LipStickParamName, mouthPart.Part) ?? throw Missing(mouthPart.Part.Name)];
        if (decals.All(decal => decal is null))
            return null;
        var composite = MyResources.LoadMaterialAsync("FaceDecalRenderMaterial", unLoader, _cancellationToken);
        var beard = MyResources.LoadMaterialAsync("BeardRenderTexture", unLoader, _cancellationToken);
        return await composite is { } painting && await beard is { } dye ? new FaceDecals(decals.OfType<FaceDecalParameter>(), painting, dye) : null;
    }

    /// <summary>A decal that does not exist is not worth losing the avatar.</summary>
    private async Task<FaceDecalParameter?> LoadDecalAsync(string kind, string name, Part part)
    {
        if (await LoadAsync<FaceDecalParameter>(kind, name) is not { } decal)
            return null;
        decal.PartsSetId = part.PartsSetId;
        if (part.IsCreator)
        {
            (await creatorItems.LoadAsync(part, _ownPictures, _cancellationToken)).Apply(decal);
            return decal;
        }
        var slot = decal.Type == FaceDecalType.Lipstick ? Slot.FaceMouth : "Decal";
        (decal.Tex, decal.Tex2) = (await InColorAsync(decal.TexName, decal.Tex), await InColorAsync(decal.Tex2Name, decal.Tex2));
        return decal;

        async Task<Texture?> InColorAsync(string name, Texture? picture) =>
            (name != "" ? name : picture?.Name) is { } preset
                ? await MyResources.LoadTextureAsync(original, slot, preset, part.Texture, unLoader, _cancellationToken) ?? picture
                : picture;
    }

    private async Task<BreastParameter?> LoadBreastAsync(Part? trunk)
    {
        if (original != Original.F001 || trunk == null)
            return null;
        var breast = await LoadAsync<BreastParameter>("Breast", trunk.Name) ?? new BreastParameter();
        breast.BustSize = trunk.BustSize;
        return breast;
    }

    private async Task<SpringTable> LoadSpringsAsync(IReadOnlyList<Part> parts)
    {
        var isHairHidden = parts.Any(part => part.Slot is Slot.Headgear or Slot.Wig);
        var tables = parts
            .Where(part => !isHairHidden || part.Slot != Slot.Hair)
            .Select(part => MyResources.LoadAvatarDynamicsAsync(original, part.Slot, part.Name, unLoader, _cancellationToken));
        var body = MyResources.LoadAvatarDynamicsAsync(original, Slot.Trunk, $"{original}_Common_Trunk", unLoader, _cancellationToken);
        var springs = new SpringTable();
        foreach (var table in await Task.WhenAll(tables.Append(body)))
            if (table is not null)
                springs.Merge(table.Text);
        return springs;
    }

    /// <summary>Gives up what is still loading, which may take as long as the network is away.</summary>
    private InvalidPartException Missing(string part)
    {
        loading.Cancel();
        return new InvalidPartException(part);
    }

    /// <summary>A copy for this avatar alone, or null.</summary>
    private async Task<T?> LoadAsync<T>(string kind, string name)
        where T : DataAsset => (await MyResources.LoadAvatarParameterAsync<T>(original, kind, name, unLoader, _cancellationToken))?.Copy();
}
