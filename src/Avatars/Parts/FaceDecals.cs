/*
 * Composes the decals of a face into one texture for the eyes and one for the mouth: it draws the
 * skin, lays the decals over it through a shader with numbered slots, and gives the result to the
 * renderer as an override. Update does all of this and can be repeated when colours change. The
 * list of painted targets holds what this object owns until the next Update or Dispose. The two
 * materials passed in are only copied, never changed.
 */
namespace Tesmira.Avatars;

/// <summary>Paints lipstick, blush, beard, moles and tattoos of a look into the textures of its face.</summary>
internal sealed class FaceDecals(IEnumerable<FaceDecalParameter> decals, Material composite, Material beard) : IDisposable
{
    /// <summary>The number of the shader's decal slots.</summary>
    private const int MaxDecals = 15;

    private static readonly NameHash DecalTex = "_DecalTex";

    /// <summary>
    /// The order of the enum is the order of painting, so Lipstick (0) comes before Beard (2).
    /// Equal types go by PartsSetId, which keeps overlaps the same however the look lists its
    /// parts.
    /// </summary>
    private readonly FaceDecalParameter[] _decals = [.. decals.OrderBy(decal => decal.Type).ThenBy(decal => decal.PartsSetId)];
    private readonly List<RenderTarget> _painted = [];

    /// <summary>Repaints the decals. The beard has the colours of the hair.</summary>
    public void Update(SkinnedRenderer eyes, SkinnedRenderer mouth, Part? hair)
    {
        // Frees the targets of the last run; otherwise each repaint would leave up to three
        // behind: beard, eyes and mouth.
        Dispose();
        // Dyed once, because the eyes and the mouth share the result.
        var dyedBeard = _decals.FirstOrDefault(decal => decal is { Type: FaceDecalType.Beard, Tex: not null }) is { } beardDecal
            ? ColorBeard(beardDecal.Tex!, hair)
            : null;
        Paint(eyes, decal => decal.FaceEyesMask, dyedBeard);
        Paint(mouth, decal => decal.FaceMouthMask, dyedBeard);
    }

    public void Dispose()
    {
        foreach (var target in _painted)
            target.Destroy();
        _painted.Clear();
    }

    private RenderTarget ColorBeard(Texture drawn, Part? hair)
    {
        // Works on a copy, since the hair colours are written into the material. Without hair the
        // copy keeps its own colours.
        var dye = beard.Copy();
        if (hair != null)
            PartColors.SetHairColors(dye, hair);
        var dyedBeard = NewTarget(drawn);
        App.Graphics.Draw(drawn, dyedBeard, dye, 0);
        dye.Destroy();
        return dyedBeard;
    }

    private void Paint(SkinnedRenderer face, Func<FaceDecalParameter, Texture?> maskOf, Texture? dyedBeard)
    {
        // A face without a material other than the iris, or without a main texture, keeps the
        // overrides it has.
        if (
            face.Materials.FirstOrDefault(material => !material.Name.Contains("Iris")) is not { } skin
            || skin.GetTexture(CharacterView.MainTex) is not { } plain
        )
            return;
        // Borrowed for this call only and returned below, so it must not go into the list of
        // painted targets.
        var below = RenderTarget.Borrow(plain.Width, plain.Height);
        // Drawn in white light: otherwise the current light would be painted into the face.
        var light = App.Graphics.LightColor;
        App.Graphics.LightColor = Color.White;
        App.Graphics.Draw(plain, below, skin, 0);
        App.Graphics.LightColor = light;
        var painting = composite.Copy();
        painting.Set("_RenderResolutionX", (float)plain.Width);
        painting.Set("_RenderResolutionY", (float)plain.Height);
        var slots = 0;
        foreach (var decal in _decals)
        {
            // The composite has a single mask, so a later decal's mask replaces an earlier one,
            // even if that decal has no texture to paint.
            if (maskOf(decal) is { } mask)
                painting.Set("_FaceDecalMaskTex", mask);
            if (decal.Tex == null || decal.Type == FaceDecalType.None)
                continue;
            var (first, second) =
                decal.Type == FaceDecalType.Beard ? (dyedBeard, dyedBeard) : (decal.Tex, decal.Tex2 != null ? decal.Tex2 : decal.Tex);
            // Slots count from 1. After 13 the loop goes on and a double decal fills 14 and 15;
            // after 14 it stops, so slot 16 is never written.
            slots++;
            Put(painting, slots, decal, first, decal.Uv1Left, decal.Uv1Rotate);
            if (decal.Uv2Enabled || decal.Type == FaceDecalType.Cheek)
            {
                slots++;
                Put(painting, slots, decal, second, decal.Uv2Right, decal.Uv2Rotate);
            }
            // The next decal may take two slots.
            if (slots >= MaxDecals - 1)
                break;
        }
        var painted = NewTarget(plain);
        App.Graphics.Draw(below, painted, painting);
        below.Return();
        painting.Destroy();
        // A new set drops the overrides that the renderer had, so others have to be set after
        // Update.
        face.Overrides = new ShaderValues();
        face.Overrides.Set(DecalTex, painted);
    }

    /// <summary>
    /// The resolution comes from the decal's first texture even when another one is painted. The
    /// caller has checked that Tex is not null.
    /// </summary>
    private static void Put(Material painting, int slot, FaceDecalParameter decal, Texture? texture, Vector4 area, float rotation)
    {
        painting.Set($"_FaceDecalTex{slot}", texture);
        painting.Set($"_FaceDecalResolutionX{slot}", (float)decal.Tex!.Width);
        painting.Set($"_FaceDecalResolutionY{slot}", (float)decal.Tex.Height);
        painting.Set($"_FaceDecalUV{slot}", area);
        painting.Set($"_FaceDecalRotate{slot}", rotation);
    }

    private RenderTarget NewTarget(Texture size)
    {
        var target = new RenderTarget(size.Width, size.Height);
        _painted.Add(target);
        return target;
    }
}
