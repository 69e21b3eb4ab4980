namespace Tesmira.DevTools;

/// <summary>The item creator: makes an item from a base, tunes it on the user's avatar in the closet, saves it and gives it icons.</summary>
public sealed partial class CreatorUI : DebugPanel
{
    private const float SecondsToReadTheResult = 2;

    private static readonly Color Red = new(1, 0, 0);
    private static readonly Color Blue = new(0, 0, 1);

    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    /// <summary>The buttons that stay while the page scrolls.</summary>
    [Authored]
    private readonly SceneObject _toolbar;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AvatarRepository _avatarRepository;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly NetworkImageFileCacheService _images;

    private CancellationTokenSource? _page;
    private bool _showFixedItem;

    public override void Show()
    {
        base.Show();
        if (RootNavigator.GetRouter() is { Top: not WindowType.Closet } router)
            OpenCloset(router);
        ShowItems();
    }

    protected override void Build() => _keepingPose.AddTo(this);

    protected override void Close() => EndCreatorAsync().Forget();

    protected override void OnDisable()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _page);
        SetPose(PoseInCreator.None);
        _closetStatus.DisplayedCategory.Value = _closetPage ?? _closetStatus.DisplayedCategory.Value;
        _closetPage = null;
    }

    protected override void OnDestroy() => _unLoader.Dispose();

    /// <summary>The questions to ask before these closet colours are saved.</summary>
    internal static IEnumerable<string> ClosetColorWarnings(IReadOnlyList<string> colors)
    {
        if (colors is [var only] && !only.Equals("#4C4C4C", StringComparison.OrdinalIgnoreCase))
            yield return "カラバリ数が1色の場合にはクローゼット色丸を #4C4C4C に設定することが推奨されています。このまま本当に保存しますか？";
        if (colors.Contains("#FFFFFF", StringComparer.OrdinalIgnoreCase))
            yield return "クローゼット色丸に #FFFFFF を指定することは推奨されていません。このまま本当に保存しますか？";
    }

    /// <summary>On air, the live must stay open below the closet, which goes back to it.</summary>
    private void OpenCloset(Router router)
    {
        if (_liveService.IsOnAir)
            router.Push(WindowType.Closet);
        else
            router.Transition(WindowType.Closet);
    }

    private async Task EndCreatorAsync()
    {
        if (await _dialogFactory.AskAsync("Creatorアイテムの編集を終了しますか?", Lifetime))
            base.Close();
    }

    /// <summary>Empties the panel.</summary>
    /// <returns>A token that is cancelled when the page is left.</returns>
    private CancellationToken BeginPage(string title)
    {
        var left = CancellationTokenSourceHelper.Recreate(ref _page);
        Content.DestroyChildren();
        _toolbar.DestroyChildren();
        Title.Text = title;
        Title.Color = Color.Black;
        InfoText.Text = "";
        List.Fraction = Vector2.UnitY;
        _toolbar.AddButton("PoseButton", "ポーズ", NextPose);
        return left;
    }

    /// <summary>Adds a button to the toolbar, which is disabled while its work runs.</summary>
    private Button AddTool(string name, string label, Func<Task> work)
    {
        Button? button = null;
        button = _toolbar.AddButton(name, label, () => RunAsync().Forget());
        return button;

        async Task RunAsync()
        {
            button!.Interactable = false;
            try
            {
                await work();
            }
            finally
            {
                if (button != null)
                    button.Interactable = true;
            }
        }
    }

    private bool Fits(PartsSet set) => DebugAvatarListDetail.CanEquip(_closetService.SelectedOriginal.CurrentValue, set.OriginalType);

    private void ShowItems()
    {
        var page = BeginPage("編集したいアイテムの選択");
        AddTool("ReloadButton", "再読込", BackSelectViewAsync);
        AddTool("CreateButton", "新規作成", () => SelectNewItemAsync(page));
        Content.AddToggle("ShowFixedItem", "確定済みのアイテム", _showFixedItem, ShowFixed);
        foreach (
            var item in (_partsMasterService.Master?.PartsSets ?? [])
                .Where(set => set.IsCreator && set.IsEditable != _showFixedItem && Fits(set))
                .Reverse()
        )
            AddEntryAsync(item, item.InternalName, () => SelectCreatorItem(item), page).Forget();

        void ShowFixed(bool isOn)
        {
            _showFixedItem = isOn;
            BackSelectViewAsync().Forget();
        }
    }

    private async Task AddEntryAsync(PartsSet item, string name, Action select, CancellationToken page)
    {
        var entry = Content.AddPiece("CreatorEntry", $"Entry{item.Id}");
        entry.Find("AvatarName")!.Require<PlainText>().Text = name;
        entry.Find("Id")!.Require<PlainText>().Text = $"ID:{item.Id}";
        entry.Find("Thumbnail")!.Active = item is { IsCreator: true, ExistThumbnail: false };
        entry.Require<Button>().Clicked.Subscribe(_ => select()).AddTo(entry);
        var image = entry.GetBelow<TextureImage>()!;
        if (item.ExistThumbnail)
            GachaImageFetcher.SetOwnedTexture(
                await _images.GetTextureAsync(ClosetIconLoader.GetCreatorClosetIconUrl(item, _configuration.StorageOriginServerUrl), page),
                image
            );
        else
            image.Texture = (await MyResources.LoadClosetIconAsync(item.Thumbnail, _unLoader, page))?.Texture;
    }

    private async Task SelectNewItemAsync(CancellationToken page)
    {
        if (await _avatarRepository.GetCreatorBaseAllListAsync(page) is not { Ok: true, Result.CreatorBases: var bases })
        {
            ShowErrorMessage("ベースの取得に失敗");
            return;
        }
        page = BeginPage("新規に作成したいアイテムのベース選択");
        AddTool("CreatorBackButton", "戻る", BackSelectViewAsync);
        foreach (var basis in bases)
            if (_partsMasterService.FindPartsSetById((int)basis.BasePartsSetId) is { } item && Fits(item))
                AddEntryAsync(item, basis.Name, () => SelectCreatorBaseItem((int)basis.Id, item), page).Forget();
    }

    private void SelectCreatorBaseItem(int baseId, PartsSet basis)
    {
        var page = BeginPage("このベースアイテムで新規作成しますか?");
        var name = Content.AddField("CreateItemNameInput", "アイテム名");
        var cancel = AddTool("CreateItemCancel", "キャンセル", BackSelectViewAsync);
        AddTool("CreateItemOk", "作成", CreateNewItemAsync);
        SetAvatar(basis, 1);

        async Task CreateNewItemAsync()
        {
            if (name.Text == "")
            {
                Title.Text = "アイテム名を入力してください";
                Title.Color = Red;
                return;
            }
            cancel.Interactable = false;
            var response = await _avatarRepository.CreateCreatorItemAsync(baseId, name.Text, basis, page);
            Title.Text = response.Ok ? "アイテムの作成に成功" : "アイテムの作成に失敗";
            Title.Color = response.Ok ? Blue : Red;
            await App.Frame.Delay(SecondsToReadTheResult, page);
            await BackSelectViewAsync();
        }
    }

    /// <summary>Edits a copy, so that nothing unsaved reaches the catalogue.</summary>
    private void SelectCreatorItem(PartsSet saved)
    {
        var item = saved.Clone();
        item.Color = new PartsSetColor(saved.CodeName, saved.ClosetColors);
        var page = BeginPage($"<color=\"blue\">{item.InternalName}</color>の調整");
        var editor = _container.Construct<CreatorParamEditorUI>(Content, item, page);
        editor.OnChangeParam.Subscribe(colorIndex => ShowEdits(item, colorIndex));
        editor.OnChangeColorIndex.Subscribe(colorIndex => WearAsync(item, colorIndex, page).Forget());
        AddTool("EditCancelButton", "キャンセル", BackSelectViewAsync);
        if (item.IsEditable)
            AddTool("EditSaveButton", "保存", () => SaveCreatorItemAsync(item, page));
        else
            ShowInfoMessage("確定済みのアイテムは保存できません");
        SetAvatar(item, 1);
    }

    /// <summary>A declined warning and a failure leave the editor as it is.</summary>
    private async Task SaveCreatorItemAsync(PartsSet item, CancellationToken page)
    {
        foreach (var warning in ClosetColorWarnings(item.ClosetColors))
            if (!await _dialogFactory.AskAsync(warning, page))
                return;
        if (await _avatarRepository.UpdateCreatorItemAsync(item, page) is { Ok: false, Error: var error })
            ShowMessage($"保存に失敗 {error.Message}", Red);
        else
            await ShowConfirmThumbnailViewAsync(item);
    }

    private async Task ShowConfirmThumbnailViewAsync(PartsSet item)
    {
        var page = BeginPage("サムネイル画像を生成しました。送信しますか?");
        var thumbnails = _container.Construct<CreatorThumbnailSendUI>(Content, item, page);
        AddTool("ThumbnailCancelButton", "キャンセル", () => BackParamEditViewAsync(item.Id));
        var send = AddTool("SendButton", "送信", SendAsync);
        send.Interactable = false;
        ShowMessage(await thumbnails.PrepareAsync() ?? "", Red);
        send.Interactable = true;

        async Task SendAsync()
        {
            InfoText.Text = "";
            if (await thumbnails.SendThumbnailAsync() is { } failure)
                ShowMessage(failure, Red);
            else
            {
                SetPose(PoseInCreator.None);
                await BackSelectViewAsync();
            }
        }
    }

    private async Task BackParamEditViewAsync(int id)
    {
        SetPose(PoseInCreator.None);
        await BackSelectViewAsync();
        if (_partsMasterService.FindPartsSetById(id) is { } item)
            SelectCreatorItem(item);
    }

    /// <summary>Returns to the list of items, with fresh data, so that new and changed items appear here and in the closet.</summary>
    private async Task BackSelectViewAsync()
    {
        var page = BeginPage("編集したいアイテムの選択");
        if (_userAvatarService.CurrentSelectId != _closetService.SelectedId)
            _errorHandler.ThrowError(await _userAvatarService.SelectAvatarAsync(_closetService.SelectedId, page));
        _errorHandler.ThrowError(await _userAvatarService.FetchUserAvatarsAsync(page));
        await _partsMasterService.LoadMasterData(force: true);
        page.ThrowIfCancellationRequested();
        ShowItems();
    }
}
