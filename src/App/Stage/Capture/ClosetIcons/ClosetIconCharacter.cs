namespace Tesmira.Features;

/// <summary>A character off stage that wears one item. Icons are taken of it, so the user's avatar and closet are never touched.</summary>
public sealed class ClosetIconCharacter : IDisposable
{
    private const string PoseF001ForNail = "Po0122_F001_PoseForNails";
    private const int PoseSettleFrames = 3;

    private static readonly SelectColor GreyHair = new("", "0001", "#B9B8B9", "#191919", "#6D6D6D");

    private readonly CharacterViewLoadContext _character;
    private ImageTexture? _plainSkin;

    private ClosetIconCharacter(CharacterViewLoadContext character, PartsSet item, Vector3 position)
    {
        _character = character;
        Stage = new SceneObject("ClosetIconStage") { Position = position };
        Body.SetParent(Stage, Keep.Local);
        // The same as for avatars on the real stage, so that a camera's pose means the same here.
        Body.LocalPosition = new Vector3(0, 0, 1.4f);
        Body.LocalAngles = new Vector3(0, 180, 0);
        Body.SetLayerRecursively(LayerValue.PauseLayer);
        Model = new IconModel(
            character.CharacterView!,
            item.CodeName.Split('_')[0],
            item.CategoryEnum,
            [.. item.Parts.Select(static part => part.Slot)]
        );
    }

    /// <summary>The character's parent. The character stands in it as an avatar does on the real stage.</summary>
    public SceneObject Stage { get; }
    public IconModel Model { get; }
    public SceneObject Body => _character.CharacterView!.Transform;

    /// <summary>Dresses a character in the item. Earrings are shown without the head, side by side.</summary>
    /// <param name="position">Has to be out of sight of every other camera.</param>
    public static async Task<ClosetIconCharacter> CreateAsync(
        CharacterViewFactory factory,
        PartsMasterService master,
        PartsSet item,
        SelectColor color,
        Vector3 position,
        CancellationToken cancel
    )
    {
        var character =
            await factory.CreateCharacterViewAsync(PartsOf(master, item, color), null, cancel)
            ?? throw new InvalidDataException($"{item} cannot be worn.");
        var iconCharacter = new ClosetIconCharacter(character, item, position);
        try
        {
            await iconCharacter.ReadyAsync(item, cancel);
            return iconCharacter;
        }
        catch
        {
            iconCharacter.Dispose();
            throw;
        }
    }

    /// <summary>Shows or hides nose and blush. Without them a decal's icon has plain skin around it.</summary>
    public void ShowNose(bool isShown)
    {
        foreach (var renderer in Body.GetAllBelow<SkinnedRenderer>())
        foreach (var (index, material) in renderer.Materials.Index())
            if (material.Name.Contains("Face") && renderer.SharedMaterials[index].GetTexture(CharacterView.MainTex) is { } face)
                material.Set(CharacterView.MainTex, isShown ? face : PlainSkin(face.Width, face.Height));
        _character.CharacterView!.UpdateRgbColors(_character.Parts);
    }

    /// <param name="space">The distance from the middle to each earring, in metres.</param>
    /// <param name="angle">How far they turn away from each other, in degrees.</param>
    public void TransformPiercing(float space, float angle, float scale)
    {
        var middle = _character.CharacterView!.GetTransform(Bone.Head)!.Position;
        foreach (var earring in Model.Parts)
        {
            var side = earring.Name.EndsWith("LeftEar", StringComparison.Ordinal) ? 1 : -1;
            earring.Position = middle + Body.Right * side * space * scale;
            earring.LocalAngles = new Vector3(0, side * angle, 0);
            earring.LocalScale = new Vector3(scale);
        }
    }

    public void Dispose()
    {
        Model.Dispose();
        if (_plainSkin != null)
            _plainSkin.Destroy();
        _character.Dispose();
        Stage.Destroy();
    }

    /// <summary>The first look of the item's body with a bare face, and the item in its slots.</summary>
    private static IReadOnlyList<Part> PartsOf(PartsMasterService master, PartsSet item, SelectColor color)
    {
        var look = ClosetUtil.GetDefaultByOriginal(item.OriginalType == Original.M001 ? Original.M001 : Original.F001)[0];
        var isHair = item.CategoryEnum is PartsSetCategory.Hair or PartsSetCategory.Wig;
        var itemParts = item.Parts.Select(part => part.Colored(isHair ? GreyHair : color) with { VariantParams = item.VariantParams });
        // Wigs and beards take the colour of the hair below them.
        var lookParts = master
            .GetPartList(look)
            .Where(static part => !part.Slot.Contains("Decal") && !part.Slot.StartsWith("ACC_", StringComparison.Ordinal))
            .Select(static part => part.Slot == Slot.Hair ? part.Colored(GreyHair) : part);
        return Part.FillSkinColorAndBodyShape(itemParts.UnionBy(lookParts, static part => part.Slot), look.Skin, 0.5f, BodySizeChanger.DefaultTall);
    }

    private ImageTexture PlainSkin(int width, int height)
    {
        if (_plainSkin != null)
            return _plainSkin;
        _plainSkin = new ImageTexture(width, height);
        _plainSkin.Pixels.Fill(byte.MaxValue);
        _plainSkin.Apply();
        return _plainSkin;
    }

    private async Task ReadyAsync(PartsSet item, CancellationToken cancel)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        var pose = Model.IsNail ? await MyResources.LoadPoseAsync(PoseF001ForNail, unLoader, cancel) : null;
        for (var frame = 0; frame < PoseSettleFrames; frame++)
            await App.Frame.Next(cancel);
        Model.Isolate(
            isAlone: item.CategoryEnum
                is PartsSetCategory.AccessoryEars
                    or PartsSetCategory.Tops
                    or PartsSetCategory.Bottoms
                    or PartsSetCategory.SetClothes
        );
        if (Model.IsNail || item.CategoryEnum is PartsSetCategory.Hair or PartsSetCategory.Wig)
            Model.CutOut();
        if (pose != null)
            pose.LoadToAvatar(_character.CharacterView!.GetSkeleton(), null, PoseLoadMode.LeftHandOnly, excludePosition: true);
        SpringBoneUtil.ForceCalmDownSpringBone(Body);
        if (item.CategoryEnum == PartsSetCategory.AccessoryEars)
            TransformPiercing(ClosetIconPhotoService.DefaultPiercingSpace, 0, 1);
    }
}
