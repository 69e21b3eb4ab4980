/*
 * Recolours and resizes a dressed character in place, on the parts and materials kept in _worn.
 * DressAsync calls ApplyColors for each part it creates, then UpdateBodyShape and
 * UpdateFaceDecals; later changes come through UpdateLook or UpdateRgbColors, which share the same
 * helpers. UpdateLook needs the body size changer that DressAsync adds, so it must not run
 * earlier. _skin holds the skin in use and is replaced when a mixed one is applied.
 */
namespace Tesmira.Avatars;

// Colours and sizes, when the character is dressed and whenever they change.
public sealed partial class CharacterView
{
    /// <summary>Shows a look with the same parts in other colours and sizes.</summary>
    internal void UpdateLook(IReadOnlyList<Part> parts)
    {
        UpdateBodyShape(parts);
        UpdateSkinColor(parts);
        UpdateRgbColors(parts);
        // Parts are matched by id. A worn part that the list lacks keeps its table colours and its
        // adjustment.
        foreach (var worn in _worn)
            if (parts.FirstOrDefault(part => part.Id == worn.Loaded.Part.Id) is { } part)
            {
                // Only parts that need no other texture are recoloured here: a part with pictures
                // of its own, or with a texture that has a variant for the new colour, keeps its
                // table colours.
                if (CanRecolor(part))
                    ApplyTableColors(worn, part);
                if (worn.Loaded.AdjustTransform != null)
                    worn.Loaded.AdjustTransform.Apply(part);
            }
    }

    /// <summary>Whether the character wears the part and can change to its colour without loading anything.</summary>
    internal bool CanRecolor(Part part) =>
        part is { IsCreator: false, Slot: not (Slot.Rearhead or Slot.FaceMouth) }
        && _worn.Find(worn => worn.Loaded.Part.Id == part.Id) is { Loaded.Pictures.Count: 0 } own
        && (
            part.Slot is Slot.FaceEyes or Slot.Eyebrows
            || own.Materials.All(material =>
                material.GetTexture(PartColors.ColorTextureProperty(material)) is not { } texture
                || AvatarResources.FindTexture(Original, part.Slot, texture.Name, part.Texture) == null
            )
        );

    /// <summary>Gives hair, eyebrows and eyes the colours of the parts.</summary>
    public void UpdateRgbColors(IReadOnlyList<Part> parts)
    {
        // Null if the list has no hair; materials in hair colours then stay as they are, while
        // eyes and eyebrows fall back to the part that was loaded.
        var hair = HairOf(parts);
        foreach (var worn in _worn)
        foreach (var material in worn.Materials)
            if (worn.Slot is Slot.FaceEyes or Slot.Eyebrows)
                ApplyFaceColors(material, ColorUtil.FillDefaultColorIfNeeds(Part.GetPartBySlot(worn.Slot, parts) ?? worn.Loaded.Part));
            else if (hair != null && HasHairColors(worn, material))
                PartColors.SetHairColors(material, hair);
        UpdateFaceDecals(hair);
    }

    /// <summary>Gives a part its colours, after it was created.</summary>
    private static void ApplyColors(WornPart worn, LoadedLook look, Part? hair)
    {
        var part = ColorUtil.FillDefaultColorIfNeeds(worn.Loaded.Part);
        foreach (var material in worn.Materials)
        {
            PartColors.SetSkin(material, look.Skin);
            if (worn.Slot is Slot.FaceEyes or Slot.Eyebrows)
                ApplyFaceColors(material, part);
            else if (hair != null && HasHairColors(worn, material))
                PartColors.SetHairColors(material, hair);
            if (worn.Slot == Slot.FaceEyes)
                PartColors.SetColorContact(material, look.ColorContacts);
            if (worn.Slot is Slot.Hair or Slot.Wig)
                PartColors.SetMultiplyColorAndOverlayColor(material, look.Skin.HairMultiplyAndOverlayColor);
        }
        ApplyTableColors(worn, part);
        // Creator variants come last, so that whatever they set prevails over the colours applied
        // above.
        foreach (var material in worn.Materials)
            worn.Loaded.CreatorVariants?.Apply(material);
    }

    /// <summary>
    /// Hair takes the colours on all its materials, other parts only where the shader has them. A
    /// wig can thus take the colours of the hair part it hides.
    /// </summary>
    private static bool HasHairColors(WornPart worn, Material material) => worn.Slot == Slot.Hair || PartColors.IsHairColorAvailableShader(material);

    /// <summary>The colours that come from tables: the tones of hair, and everything that is neither hair nor face nor skin.</summary>
    private static void ApplyTableColors(WornPart worn, Part part)
    {
        foreach (var material in worn.Materials)
            worn.Loaded.HairToneColors?.SetColor(material, part.Texture);
        // Eyes, eyebrows and the rearhead have no costume colours, so they stop after the hair
        // tones.
        if (part.Slot is Slot.FaceEyes or Slot.Eyebrows or Slot.Rearhead)
            return;
        foreach (var material in worn.Materials)
            if (!PartColors.IsHairColorAvailableShader(material))
                PartColors.SetCostume(material, worn.Loaded, part.Texture);
    }

    /// <summary>
    /// Both callers pass eyes or eyebrows only, so the else branch means eyebrows, which are
    /// painted like hair.
    /// </summary>
    private static void ApplyFaceColors(Material material, Part part)
    {
        if (part.Slot == Slot.FaceEyes)
            PartColors.SetIrisColors(material, part);
        else
            PartColors.SetHairColors(material, part);
    }

    private void UpdateBodyShape(IReadOnlyList<Part> parts)
    {
        if (_breast != null)
        {
            // Without a trunk part or a size in it, the last bust size stays.
            _breast.BustSize = Part.GetPartBySlot(Slot.Trunk, parts)?.BustSize ?? _breast.BustSize;
            _breast.Setup(Owner);
        }
        // The height is read from the rearhead part; without one, the default height applies.
        _bodySizeChanger!.ApplyBodySize(Part.GetPartBySlot(Slot.Rearhead, parts)?.Tall ?? BodySizeChanger.DefaultTall, Original);
    }

    /// <summary>Applies skin colours that the user has mixed. A ready-made skin is only applied when the character is built.</summary>
    private void UpdateSkinColor(IReadOnlyList<Part> parts)
    {
        if (Part.GetPartBySlot(Slot.Rearhead, parts) is not { } rearhead || SkinColor.GetCustomApplySkinColor(rearhead) is not { } skin)
            return;
        // The old skin is kept until each worn material has the new one. Destroying its texture
        // sooner would leave materials pointing at a destroyed texture. Only a texture marked as
        // own is destroyed.
        var before = _skin;
        _skin = skin;
        foreach (var worn in _worn)
        foreach (var material in worn.Materials)
        {
            PartColors.SetSkin(material, skin);
            if (worn.Slot is Slot.Hair or Slot.Wig)
                PartColors.SetMultiplyColorAndOverlayColor(material, skin.HairMultiplyAndOverlayColor);
        }
        if (before is { IsOwn: true })
            before.SkinTexture.Destroy();
    }

    private void UpdateFaceDecals(Part? hair)
    {
        // The decals span eyes and mouth, so nothing is updated unless both are worn and have a
        // renderer.
        if (FaceOf(Slot.FaceEyes) is { } eyes && FaceOf(Slot.FaceMouth) is { } mouth)
            _decals?.Update(eyes, mouth, hair);
    }

    /// <summary>
    /// If several worn parts share the slot, the last one counts, even if it is switched off.
    /// </summary>
    private SkinnedRenderer? FaceOf(string slot) =>
        _worn.FindLast(part => part.Slot == slot)?.View.Owner.GetBelow<SkinnedRenderer>(inactiveToo: true);

    private static Part? HairOf(IReadOnlyList<Part> parts) =>
        Part.GetPartBySlot(Slot.Hair, parts) is { } hair ? ColorUtil.FillDefaultColorIfNeeds(hair) : null;
}
