/*
 * Builds the page for one parts set inside the scroll view and runs its previews. ShowPartsSet
 * creates the page anew and starts the loading of colours, statistics and preview without waiting
 * for them. Two token sources part this work: _showing belongs to the page, _previewing to the
 * preview of one colour. Choosing a colour, like disabling the component, first goes through
 * DeletePreview, which releases the preview's token and disposes of its model.
 */
using static Tesmira.Avatars.PartsSetCategory;
using Original = Tesmira.Avatars.Original;

namespace Tesmira.DevTools;

/// <summary>One item of the list: its master data, a turning or a flat preview in each colour, what it costs to draw, and a way to wear it.</summary>
public sealed class DebugAvatarListDetail : Component
{
    /// <summary>
    /// Width and height of the square render target in pixels.
    /// </summary>
    private const int PreviewSize = 512;
    private const float SecondsPerTurn = 6;

    // Off the stage, where no other camera looks.
    private static readonly Vector3 PreviewPosition = new(-30, -30, 0);

    [Inject]
    private readonly GachaImageFetcher _gachaImageFetcher;

    [Inject]
    private readonly CharacterViewFactory _characterFactory;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    private CancellationTokenSource? _showing;
    private CancellationTokenSource? _previewing;
    /// <summary>
    /// The model of the turning preview; null while there is none, as for flat sets.
    /// </summary>
    private ClosetIconCharacter? _model;

    private SceneObject Content => Owner.Require<ScrollView>().Content;

    /// <summary>
    /// A set for All fits every avatar; any other needs an avatar of the same Original.
    /// </summary>
    public static bool CanEquip(Original avatar, Original set) => set == avatar || set == Original.All;

    /// <summary>
    /// Decides between two ways to preview: these categories show a picture, the others build a
    /// model with a camera and also get statistics.
    /// </summary>
    public static bool Is2DPartsSet(PartsSet set) =>
        set.CategoryEnum
            is Eyes
                or ColorContact
                or Eyebrows
                or FaceMouth
                or Beard
                or Ears
                or DecalCheek
                or DecalMole
                or DecalTattoo
                or AccessoryArms
                or Background
                or Floor
                or PartsSetCategory.AvatarEmote;

    public void ShowPartsSet(PartsSet set, AssetBundleMemoryUnLoader unLoader, Action back, Action<IPartsSetIdAndColor> equip)
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _showing);
        // Shared by Equip and Choose below, so that Equip takes the colour chosen last. It starts
        // with the first one.
        var colorId = PartsSet.IdOf(0);
        Content.DestroyChildren();
        // Without an avatar of the user this is false, and the button is shown but disabled.
        var canEquip = AvatarModerator.FindMyAvatar() is { } avatar && CanEquip(avatar.Original, set.OriginalType);
        var buttons = Content.AddRow();
        buttons.AddButton("DetailCancelButton", DebugViewLocalizer.GetString("back"), back);
        buttons.AddButton("EquipButton", canEquip ? "装着" : "装着できません", Equip).Interactable = canEquip;
        var preview = Content.AddPicture("Preview", 200);
        var colors = Content.AddGrid(columns: 5, cellHeight: 56);

        // All colours, including those that the user does not own.
        foreach (var (index, color) in (set.Color?.Colors ?? ColorUtil.Default10Colors).Index())
            AddColorAsync(colors, set, PartsSet.IdOf(index), color, Choose, cancel).Forget();
        // The invariant culture keeps the slashes in the date, which other cultures replace with
        // their own separator.
        Content.AddText(
            "MasterData",
            FormattableString.Invariant(
                $"{set.CodeName}\nID: {set.Id} · {set.CategoryEnum} · {set.OriginalType} · {set.Type}\n{set.StartDate:yyyy/MM/dd} · 外部利用: {(set.ExternalUse ? "可能" : "不可能")}"
            )
        );
        if (!Is2DPartsSet(set))
            ShowStatisticsAsync(Content.AddText("OtherInfoText")).Forget();
        // Starts the first preview without a click. It needs the picture created above.
        Choose(colorId);

        void Equip()
        {
            equip(new SimplePartsSetIdAndColor(set.Id, colorId));
            back();
        }

        void Choose(string id)
        {
            // The old model goes first, before a new token and a new model take its place. The
            // picture is then emptied, so that the previous colour is not shown while the next one
            // loads.
            DeletePreview();
            var token = CancellationTokenSourceHelper.Recreate(ref _previewing);
            colorId = id;
            preview.ShowFitted(null);
            if (Is2DPartsSet(set))
                Make2DPreviewAsync(preview, set, id, unLoader, token).Forget();
            else
                Make3DPreviewAsync(preview, set, id, token).Forget();
        }

        async Task ShowStatisticsAsync(TextGraphic text) => text.Text = await DebugRendererStatsUtility.DescribeAsync(set, unLoader, cancel);
    }

    protected override void OnDisable()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _showing);
        DeletePreview();
    }

    /// <summary>
    /// The token is released before the model is disposed of. Calling this without a preview, or
    /// twice, does no harm, since _model may be null.
    /// </summary>
    private void DeletePreview()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _previewing);
        _model?.Dispose();
        _model = null;
    }

    /// <summary>
    /// The caller does not await this. The cell is added before the first await, so the cells stand
    /// in the order of the colours, whenever their thumbnails arrive.
    /// </summary>
    private async Task AddColorAsync(SceneObject grid, PartsSet set, string colorId, string html, Action<string> choose, CancellationToken cancel)
    {
        var button = grid.AddPiece("ColorCell", "Tex" + colorId).Require<Button>();
        button.Label.Text = colorId;
        button.Clicked.Subscribe(_ => choose(colorId)).AddTo(button);
        // A text that is no colour leaves the cell as its template has it.
        if (Color.TryParse(html, out var color))
            button.Owner.Find("Color")!.Require<Image>().Color = color;
        // Without a thumbnail the cell keeps its colour and its number, and can still be clicked.
        if (await _gachaImageFetcher.FetchThumbnailAsync(set, colorId, cancel) is not { } thumbnail)
            return;
        var image = button.Owner.GetBelow<TextureImage>(inactiveToo: true)!;
        GachaImageFetcher.SetOwnedTexture(thumbnail, image);
        image.Owner.Active = true;
        button.Label.Owner.Active = false;
    }

    private async Task Make2DPreviewAsync(
        TextureImage preview,
        PartsSet set,
        string colorId,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancel
    )
    {
        // The thumbnail in the chosen colour is preferred. Otherwise the set's closet icon is
        // shown, which is the same for each colour, or nothing if that is missing too.
        if (await _gachaImageFetcher.FetchThumbnailAsync(set, colorId, cancel) is { } thumbnail)
        {
            preview.ShowFitted(thumbnail);
            GachaImageFetcher.SetOwnedTexture(thumbnail, preview);
        }
        else
            preview.ShowFitted((await MyResources.LoadClosetIconAsync(set.Thumbnail, unLoader, cancel))?.Texture);
    }

    private async Task Make3DPreviewAsync(TextureImage preview, PartsSet set, string colorId, CancellationToken cancel)
    {
        // The number in a colour's id counts from 1, the list from 0. Beyond the list, or without
        // one, the colour becomes an empty text.
        var index = ClosetUtil.ParseTextureName(colorId) - 1;
        var color = SelectColor.OriginalSelection(set.Color?.Colors.ElementAtOrDefault(index) ?? "", colorId);
        var model = await ClosetIconCharacter.CreateAsync(_characterFactory, _partsMasterService, set, color, PreviewPosition, cancel);
        // From here on DeletePreview can dispose of the model; during its creation only the token
        // reaches it.
        _model = model;
        var bounds = model.Model.Bounds;
        var target = new RenderTarget(PreviewSize, PreviewSize, depthBits: 24);
        // Stands at the centre of the bounds, so that the model turns about its middle and not
        // about its own origin.
        var turntable = new SceneObject("AvatarPartsPreviewObject", model.Stage) { Position = bounds.Center };
        // Looks from two units in front of the centre. With Far at 4, the view ends two units
        // behind it.
        var camera = new SceneObject("AvatarPartsPreviewCamera", model.Stage) { Position = bounds.Center - Vector3.UnitZ * 2 }.Add<Camera>();
        camera.Target = target;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Clear;
        camera.Far = 4;
        // Depth counts as well, since it becomes width after a quarter turn. A model 0.4 wide, 1.2
        // high and 0.3 deep gives 1.2 * 0.55 = 0.66.
        camera.OrthographicSize = Math.Max(bounds.Size.Y, Math.Max(bounds.Size.X, bounds.Size.Z)) * 0.55f;
        // Keeps the body where it is in the world; otherwise the turntable's position would shift
        // it out of the centre.
        model.Body.SetParent(turntable, Keep.World);
        // A full turn ends at the angle it began with, so the endless repetition shows no jump;
        // the linear ease keeps the speed even, at 60 degrees a second.
        Tween.Value(0, -360, SecondsPerTurn, angle => turntable.LocalAngles = new(0, angle, 0)).With(Ease.Linear).Repeat(-1).BoundTo(turntable);
        // The target was created here and lives as long as the camera that draws into it.
        camera.Owner.Destroyed.Subscribe(_ => target.Destroy());
        preview.ShowFitted(target);
    }
}
