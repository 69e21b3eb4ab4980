/*
 * Turns the parts of a look into a LoadedLook. LoadAsync first drops blank and forbidden parts,
 * then starts the loads of meshes, skin, mouth, contacts, decals, bust, soles and springs together
 * and gathers their results. The decals wait for the mouth, whose shape names the lipstick.
 * Parameter files are shared, so they are copied before anything is written to them. An instance
 * keeps the textures of its load, so each look needs a new one, and after a failure the caller has
 * to call DestroyOwnTextures.
 */
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>
/// Loads all that a look needs, in parallel. Ends with an <see cref="InvalidPartException"/> that names the part without
/// which the avatar cannot be shown.
/// </summary>
/// <param name="missing">Collects the items that cannot be loaded, or not with all their textures. If null, a missing item is an error.</param>
internal sealed class LookLoader(
    Original original,
    AssetBundleMemoryUnLoader unLoader,
    CreatorItems creatorItems,
    UploadedDynamics? uploadedDynamics,
    ICollection<Part>? missing,
    CancellationTokenSource loading
)
{
    /// <summary>
    /// LoadedLook receives this very list, not a copy. After a success the character destroys the
    /// textures; DestroyOwnTextures is for failures only.
    /// </summary>
    private readonly List<Texture> _ownTextures = [];
    /// <summary>
    /// Belongs to the source that Missing cancels, so one fatal part stops the other loads too.
    /// </summary>
    private readonly CancellationToken _cancellationToken = loading.Token;
    /// <summary>
    /// Kept here so that DestroyOwnTextures can reach the skin when a different load has failed.
    /// </summary>
    private ApplySkinColor? _skin;

    public async Task<LoadedLook> LoadAsync(IReadOnlyList<Part> look)
    {
        var parts = look.Where(part => part.Name != Part.Blank && part.Slot is not (Slot.Background or Slot.Floor)).ToList();
        // Has to finish first, because the result decides which meshes and springs are loaded and
        // which rearhead gives the skin. Loads that pick from the unfiltered parts, such as those
        // of mouth, decals and bust, are not affected by exclusions.
        var meshes = await WithoutExcludedAsync(parts.Where(part => !Slot.IsWithoutMesh(part.Slot)));
        var skin = LoadSkinAsync(Part.GetPartBySlot(Slot.Rearhead, meshes));
        var loaded = Task.WhenAll(meshes.Select(LoadWornAsync));
        var mouth = LoadMouthAsync(parts.Find(part => part.Slot == Slot.FaceMouth));
        var contacts = Task.WhenAll(parts.Where(part => IsIn(part, Slot.ColorContact, Slot.MonoContact)).Select(LoadColorContactAsync));
        // Receives the task and not its result, so the other decals load while the mouth is still
        // on its way.
        var decals = LoadDecalsAsync(parts, mouth);
        var bust = LoadBustAsync(parts.Find(part => part.Slot == Slot.Trunk));
        var heelSoles = Task.WhenAll(
            parts.Where(part => part.Slot is Slot.Shoes or Slot.Trunk).Select(part => CopyAsync(MyResources.LoadHeelSoleAsync, part.Name))
        );
        var springs = LoadDynamicsAsync(meshes);
        // Ends only when all eight tasks have ended, even if one fails, so none of them adds a
        // texture after the caller has cleaned up. If one task has failed and others were
        // cancelled, the failure is what is thrown: the caller sees the InvalidPartException and
        // not the cancellation that it caused.
        await Task.WhenAll(skin, loaded, mouth, contacts, decals, bust, heelSoles, springs);
        var (mouthPart, mouthShape) = await mouth;
        var (breast, breastDynamics) = await bust;
        // Drops the nulls of parts that were left out. The mouth is added after all others,
        // wherever the look names it.
        var dressed = (await loaded).OfType<LoadedPart>();
        return new LoadedLook
        {
            Parts = mouthPart is { } worn ? [.. dressed, worn] : [.. dressed],
            Skin = await skin,
            Mouth = mouthShape,
            ColorContacts = [.. (await contacts).OfType<ColorContactParameter>()],
            Breast = breast,
            HeelSole = (await heelSoles).FirstOrDefault(sole => sole is not null),
            Springs = SpringTable.MergeCsvs([.. await springs, breastDynamics]),
            Decals = await decals,
            OwnTextures = _ownTextures,
        };
    }

    /// <summary>Destroys the textures of this character alone, after creating it has failed.</summary>
    public void DestroyOwnTextures()
    {
        foreach (var texture in _ownTextures)
            texture.Destroy();
        // A skin texture that is not its own is shared and must stay. If the skin itself failed to
        // load, there is nothing to destroy.
        if (_skin is { IsOwn: true })
            _skin.SkinTexture.Destroy();
    }

    /// <summary>
    /// Compares beginnings, so one prefix covers all slots whose names start with it.
    /// </summary>
    private static bool IsIn(Part part, params string[] slots) => slots.Any(slot => part.Slot.StartsWith(slot, StringComparison.Ordinal));

    /// <summary>The parts without those that another one of them forbids.</summary>
    private async Task<IReadOnlyList<Part>> WithoutExcludedAsync(IEnumerable<Part> parts)
    {
        var all = parts.ToArray();
        var exclusions = await Task.WhenAll(all.Select(part => CopyAsync(MyResources.LoadPartExclusionParameterByNameAsync, part.Name)));
        // A part without an exclusion file adds no prefixes.
        var excluded = exclusions.SelectMany(exclusion => exclusion?.GetExcludePartPrefixes() ?? []).ToHashSet();
        // All exclusions count at once, even those of parts that are themselves removed: if A
        // forbids B and B forbids C, both B and C go.
        return [.. all.Where(part => !excluded.Any(prefix => part.Name.StartsWith(prefix, StringComparison.Ordinal)))];
    }

    /// <summary>A missing item does not hide an avatar: plain clothes, hair and faces replace it, and accessories are left out.</summary>
    private async Task<LoadedPart?> LoadWornAsync(Part part)
    {
        var fallback = FallbackFor(part.Slot);
        // A slot without a default part may stay empty.
        var mayBeEmpty = !Slot.DefaultPartsIdDictionary(original).ContainsKey(part.Slot);
        // No replacement is possible in three cases: nobody collects missing items, the part is
        // already the fallback, or the slot must be filled but has no fallback. LoadPartAsync then
        // throws if the prefab is missing.
        if (missing is null || part.Name == fallback || (fallback is null && !mayBeEmpty))
            return await LoadPartAsync(part, part.Name, "NormalPart");
        // Only tests that the prefab can be had; LoadPartAsync asks for it again.
        if (await MyResources.LoadAvatarPartAsync(original, part.Slot, part.Name, unLoader, _cancellationToken) is not null)
            return await LoadPartAsync(part, part.Name, "NormalPart");
        TrySkip(part);
        // A missing fallback is an error, since LoadPartAsync throws for it.
        return fallback is null ? null : await LoadPartAsync(part.Plain(fallback), fallback, "NormalPart");
    }

    /// <summary>
    /// Null means that there is no plain replacement; LoadWornAsync then leaves the slot empty if
    /// it may, and otherwise treats a missing part as an error. Bodies other than M001 get the F001
    /// hair.
    /// </summary>
    private string? FallbackFor(string slot) =>
        slot switch
        {
            Slot.Trunk or Slot.LeftArm or Slot.RightArm => $"To0001_{original}_Vest_{slot}",
            Slot.Waist or Slot.Legs => $"Bo0001_{original}_Plain_{slot}",
            Slot.FaceEyes => $"FE0001_{original}_Clear_FaceEyes",
            Slot.Eyebrows => $"Eb0001_{original}_Soft_Eyebrows",
            Slot.Ears => $"Ea0001_{original}_Plain_Ears",
            Slot.Hair => original == Original.M001 ? "Ha0002_M001_ShortWild_Hair" : "Ha0001_F001_Bob_Hair",
            _ => null,
        };

    /// <summary>Notes that the avatar is shown without the part. Returns false if the look must be whole.</summary>
    private bool TrySkip(Part part)
    {
        if (missing is null)
            return false;
        missing.Add(part);
        App.Log.Warning($"The avatar goes without '{part.Name}', which cannot be had now.");
        return true;
    }

    /// <summary>
    /// The mesh name only picks the prefab; colours, tones and adjustment go by the part's name.
    /// The two differ for the mouth, whose shape names its mesh. The kind appears only in the error
    /// message.
    /// </summary>
    private async Task<LoadedPart> LoadPartAsync(Part part, string meshName, string kind)
    {
        // These four loads start before the first await, so they run alongside that of the
        // template.
        var colors = MyResources.LoadAvatarColorsAsync(original, part.Slot, part.Name, unLoader, _cancellationToken);
        // The ending becomes part of the name: for a part X outside the wig slot the file is
        // X_UVScroll_Colors.csv.
        var scroll = MyResources.LoadAvatarColorsAsync(original, part.Slot, part.Name + "_UVScroll", unLoader, _cancellationToken);
        var tones = MyResources.LoadAvatarHairToneColorsAsync(original, part.Slot, part.Name, unLoader, _cancellationToken);
        var adjust = MyResources.LoadAdjustTransformParameterByNameAsync(part.Name, unLoader, _cancellationToken);
        var template =
            await MyResources.LoadAvatarPartAsync(original, part.Slot, meshName, unLoader, _cancellationToken) ?? throw Missing(kind, part);
        return new LoadedPart(part, template)
        {
            Colors = CostumeColors.Parse(part.Name, (await colors)?.Text),
            UvScrollColors = CostumeColors.Parse(part.Name, (await scroll)?.Text),
            HairToneColors = HairToneColors.Parse(part.Name, (await tones)?.Text),
            AdjustTransform = (await adjust)?.Copy(),
            CreatorVariants = part.IsCreator ? await LoadVariantsAsync(part) : null,
            Pictures = await LoadTextureVariantsAsync(part, template),
        };
    }

    private async Task<CreatorVariants> LoadVariantsAsync(Part part)
    {
        // The list receives each texture as it arrives, so those already loaded can be destroyed
        // even if a later one fails.
        var variants = await creatorItems.LoadAsync(part, _ownTextures, _cancellationToken);
        // The part is still shown with its placeholder. Unlike a missing part, this is no error
        // even when nothing is collected.
        if (!variants.IsComplete)
            missing?.Add(part);
        return variants;
    }

    /// <summary>Some items have other textures for their other colours.</summary>
    private async Task<IReadOnlyDictionary<Texture, Texture>> LoadTextureVariantsAsync(Part part, ObjectTemplate template)
    {
        var colorVariants = new Dictionary<Texture, Texture>();
        // An empty colour and "0001" mean the template's own textures; the listed slots get no
        // replacements here in any colour.
        if (part.Texture is "" or "0001" || part.Slot is Slot.FaceEyes or Slot.Hair or Slot.Eyebrows or Slot.Rearhead)
            return colorVariants;
        // Inactive renderers count too, so what is switched on later has its colour as well. A
        // texture without a variant gets no entry.
        foreach (var material in template.Root.GetAllBelow<Renderer>(inactiveToo: true).SelectMany(renderer => renderer.SharedMaterials))
            if (
                material.GetTexture(PartColors.ColorTextureProperty(material)) is { } baseTexture
                && await MyResources.LoadTextureAsync(original, part.Slot, baseTexture.Name, part.Texture, unLoader, _cancellationToken) is { } other
            )
                colorVariants[baseTexture] = other;
        return colorVariants;
    }

    private async Task<ApplySkinColor> LoadSkinAsync(Part? rearhead)
    {
        _skin = await SkinColor.GetApplySkinColorAsync(rearhead, unLoader, _cancellationToken) ?? throw Missing("SkinTex", rearhead);
        return _skin;
    }

    private async Task<(LoadedPart? Part, FaceMouthParameter? Shape)> LoadMouthAsync(Part? mouth)
    {
        // Both halves are null then, which also keeps LoadDecalsAsync from looking for a lipstick.
        if (mouth == null)
            return default;
        // Comes before the part, because the shape names the mesh to load.
        var shape = await CopyAsync(MyResources.LoadFaceMouthParameterAsync, mouth.Name) ?? throw Missing("FaceMouthParameter", mouth);
        return (await LoadPartAsync(mouth, shape.FaceMouthMeshName, "FaceMouthPart"), shape);
    }

    private async Task<ColorContactParameter?> LoadColorContactAsync(Part part)
    {
        // TrySkip returns true only when missing items are collected; otherwise the lack of a
        // contact lens is fatal.
        if (await CopyAsync(MyResources.LoadColorContactAsync, part.Name) is not { } contact)
            return TrySkip(part) ? null : throw Missing("ColorContact", part);
        if (part.Texture is not ("" or "0001"))
        {
            contact.Tex = await LoadColorVariantAsync(contact.Tex);
            contact.Tex2 = await LoadColorVariantAsync(contact.Tex2);
        }
        return contact;

        // Only a lens whose name ends with 0001 is exchanged: with colour 0003, Lens0001 is looked
        // for as Lens0003. If there is no such texture, the lens stays as it is.
        async Task<Texture?> LoadColorVariantAsync(Texture? lens) =>
            lens != null && Path.GetFileNameWithoutExtension(lens.Name).EndsWith("0001", StringComparison.Ordinal)
                ? await MyResources.LoadTextureAsync(original, Slot.ColorContact, lens.Name, part.Texture, unLoader, _cancellationToken) ?? lens
                : lens;
    }

    /// <summary>The avatar is shown without a decal that does not exist, but a mouth without its lipstick is an error.</summary>
    private async Task<FaceDecals?> LoadDecalsAsync(IReadOnlyList<Part> parts, Task<(LoadedPart?, FaceMouthParameter?)> mouth)
    {
        var loaded = await Task.WhenAll(
            parts
                .Where(part => IsIn(part, Slot.PrefixDecal))
                .Select(part => LoadDecalAsync(MyResources.LoadDecalAsync, part.Name, part))
                .Concat(
                    parts.Where(part => part.Slot == Slot.BeardDecal).Select(part => LoadDecalAsync(MyResources.LoadBeardDecalAsync, part.Name, part))
                )
        );
        var decals = loaded.OfType<FaceDecalParameter>().ToList();
        // Matches only if there is a mouth and its lipstick name is not empty. A mouth that failed
        // to load throws again here.
        if (await mouth is ({ Part: var lips }, { LipStickParamName: not "" and var lipstick }))
            decals.Add(
                await LoadDecalAsync(MyResources.LoadLipstickDecalAsync, lipstick, lips) ?? throw Missing("FaceMouthPart.LipStickDecal", lips)
            );
        if (decals.Count == 0)
            return null;
        var composite = LoadMaterialAsync("FaceDecalRenderMaterial", "decalMaterial");
        var beard = LoadMaterialAsync("BeardRenderTexture", "beardMaterial");
        // Needs the body and colour that LoadDecalAsync has written. The decals are copies, so
        // their textures can be replaced.
        await FaceDecalParameter.FixDecalParameterAsync(decals, unLoader, _cancellationToken);
        // Without either material the avatar goes without all decals, lipstick included.
        return await composite is { } painting && await beard is { } dye ? new FaceDecals(decals, painting, dye) : null;
    }

    private async Task<Material?> LoadMaterialAsync(string name, string role)
    {
        var material = await MyResources.LoadMaterialAsync(name, unLoader, _cancellationToken);
        if (material == null)
            App.Log.Error($"CharacterView.SetupFaceDecals {role} == null");
        return material;
    }

    /// <summary>
    /// The name picks the file, while colour and item number come from the part. They differ for
    /// lipstick, which takes both from the mouth.
    /// </summary>
    private async Task<FaceDecalParameter?> LoadDecalAsync(ParameterLoad<FaceDecalParameter> load, string name, Part part)
    {
        if (await CopyAsync(load, name) is not { } decal)
        {
            // Tells a file that is listed but did not load, which is noted, from one that does not
            // exist, which is passed over in silence.
            if (MyResources.CheckAssetBundle(AvatarResources.ParameterOf(original, part.Slot, name)))
                TrySkip(part);
            return null;
        }
        decal.PartsSetId = part.PartsSetId;
        decal.OriginalName = original;
        decal.TextureName = part.Texture;
        // Has to follow the colour set above: Apply empties TextureName when an uploaded image is
        // used. In the other order the colour would return, and a variant could replace the
        // upload.
        if (part.IsCreator && IsIn(part, Slot.PrefixDecal))
            (await LoadVariantsAsync(part)).Apply(decal);
        return decal;
    }

    /// <summary>The bust's settings and the spring table that they adjust; neither without the other.</summary>
    private async Task<(BreastParameter? Breast, string? Dynamics)> LoadBustAsync(Part? trunk)
    {
        if (original != Original.F001 || trunk == null)
            return default;
        // One table serves all trunks, so it is loaded by a fixed name and not by that of the
        // trunk.
        if (
            await MyResources.LoadAvatarDynamicsAsync(original, Slot.Trunk, BreastParameter.F001CommonDynamicsPartId, unLoader, _cancellationToken)
            is not { } table
        )
            return default;
        // A trunk without settings of its own gets the defaults; the size comes from the look in
        // either case.
        var breast = await CopyAsync(MyResources.LoadBreastAsync, trunk.Name) ?? new BreastParameter();
        breast.BustSize = trunk.BustSize;
        return (breast, table.Text);
    }

    private Task<string?[]> LoadDynamicsAsync(IReadOnlyList<Part> parts)
    {
        // Hair under headgear or a wig adds no springs, though its mesh is still loaded.
        var isHairHidden = parts.Any(part => part.Slot is Slot.Headgear or Slot.Wig);
        return Task.WhenAll(parts.Where(part => !isHairHidden || part.Slot != Slot.Hair).Select(LoadTableAsync));

        async Task<string?> LoadTableAsync(Part part)
        {
            var table = await MyResources.LoadAvatarDynamicsAsync(original, part.Slot, part.Name, unLoader, _cancellationToken);
            // An upload can only replace a table that the bundles have. If the uploader returns
            // null, the bundled text is used.
            var uploaded =
                table is null || uploadedDynamics is null ? null : await uploadedDynamics.LoadDynamicCsvFromUploader(part.Name, _cancellationToken);
            return uploaded ?? table?.Text;
        }
    }

    /// <summary>Cancels what is still loading, which could take as long as the network is away.</summary>
    private InvalidPartException Missing(string kind, Part? part)
    {
        // The exception is returned for the caller to throw, which lets it stand after "?? throw".
        // The cancellation happens at once, so call this only when the load is to end.
        loading.Cancel();
        // Without a part the name is left blank, as in "Load Error SkinTex: ".
        return new InvalidPartException($"Load Error {kind}: {part?.Name}");
    }

    /// <summary>A copy for this avatar alone, or null.</summary>
    private async Task<T?> CopyAsync<T>(ParameterLoad<T> load, string name)
        where T : DataAsset => (await load(original, name, unLoader, _cancellationToken))?.Copy();

    /// <summary>
    /// Matches the loads in AvatarParameterResources that take a body and a name.
    /// LoadAdjustTransformParameterByNameAsync takes no body, so its result is copied in
    /// LoadPartAsync instead.
    /// </summary>
    private delegate Task<T?> ParameterLoad<T>(
        Original original,
        string name,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    );
}
