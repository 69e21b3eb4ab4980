namespace Tesmira.Desktop;

/// <summary>
/// Shows the photos and movies of the album. Where the system has no dialog for choosing files, it also offers the closet's scenes and then the newest
/// of the user's pictures.
/// </summary>
internal sealed class PictureSheet : HostScreen
{
    private const int MaxPictures = 48;

    /// <summary>The longer side of a thumbnail. A cell shows a square part of it.</summary>
    private const int CellPixels = 240;

    private static readonly string[] Scenes = ["Bg0005_Blossom", "Bg0002_Gallery", "Bg0004_Night"];
    private static readonly string[] Endings = [".png", ".jpg", ".jpeg", ".webp"];
    private static readonly EnumerationOptions Search = new() { RecurseSubdirectories = true, MaxRecursionDepth = 2 };

    [Authored]
    private readonly TextGraphic _title;

    /// <summary>The cell that is copied for each picture.</summary>
    [Authored]
    private readonly TextureImage _picture;

    [Authored]
    private readonly TextGraphic _emptyText;

    [Authored]
    private readonly Button _folderButton;

    private readonly Dictionary<string, TextureImage> _cells = [];
    private TaskCompletionSource<string?>? _choice;
    private Func<Task<string[]>> _find = static () => Task.FromResult<string[]>([]);
    private CancellationTokenSource? _filling;

    /// <summary>Where the user's pictures are, or where to put some.</summary>
    private string _folder = "";
    private bool _isAlbum;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("Photos", "Icons/photo_album_fill", Label.HostEntryPhotos, Order: 45, () => ShowAlbumAsync().Forget())];

    public override void Install()
    {
        On(_folderButton, OpenFolderAsync);
        // They may come back from the folder, where they have put a picture.
        App.Lifecycle.Focused.Where(isFocused => isFocused && IsShown).Subscribe(_ => FillAsync().Forget()).AddTo(this);
    }

    /// <summary>Lets the user choose any picture of theirs. Returns its path, or null when they have closed the sheet.</summary>
    public Task<string?> ChooseAsync() =>
        ChooseAsync(
            Label.HostPickerTitle,
            Folder,
            async () =>
                [.. await SaveScenesAsync(), .. await App.Frame.Background(static () => NewestIn(IsPhoto, Folder, Album.OfUser.Folder), Lifetime)],
            isAlbum: false
        );

    /// <summary>Shows the chosen one large, and then all again, as they were.</summary>
    private async Task ShowAlbumAsync()
    {
        var album = Album.OfUser.Folder;
        while (await ChooseAsync(Label.HostEntryPhotos, album, FindAsync, isAlbum: true) is { } file)
            await Host.Get<PicturePreview>().BrowseAsync([.. await FindAsync()], file);

        Task<string[]> FindAsync() => App.Frame.Background(() => NewestIn(static file => IsPhoto(file) || Album.IsMovie(file), album), Lifetime);
    }

    private async Task<string?> ChooseAsync(string titleLabel, string folder, Func<Task<string[]>> find, bool isAlbum)
    {
        var choice = new TaskCompletionSource<string?>();
        _choice = choice;
        _title.Text = Localizer.GetString(titleLabel);
        _emptyText.Owner.Active = false;
        _emptyText.Text = Localizer.GetFormattedString(Label.HostPickerEmpty, folder);
        _folder = folder;
        _find = find;
        _isAlbum = isAlbum;
        if (!IsAside)
            Keep([]); // it may still be fading out
        Show();
        FillAsync().Forget();
        return await choice.Task.WaitAsync(Lifetime);
    }

    private async Task OpenFolderAsync()
    {
        // On a new computer there may be none yet.
        if (await Album.TrySaveAsync(Task.Run(() => Directory.CreateDirectory(_folder).FullName)) is { } folder)
            await DefaultPrograms.ShowFolderAsync(folder);
    }

    public override void Back() => Choose(null);

    protected override void OnDisable()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _filling);
        Keep([]);
    }

    /// <summary>Removes the cells of all other files.</summary>
    private void Keep(string[] files)
    {
        foreach (var (file, cell) in _cells.Where(shown => !files.Contains(shown.Key)).ToList())
        {
            if (cell.Texture != null)
                cell.Texture.Destroy();
            cell.Owner.Destroy();
            _cells.Remove(file);
        }
    }

    private static string Folder =>
        Environment.GetFolderPath(Environment.SpecialFolder.MyPictures, Environment.SpecialFolderOption.DoNotVerify) is { Length: > 0 } pictures
            ? pictures
            : Album.OfUser.Folder;

    private static bool IsPhoto(string file) => Endings.Contains(Path.GetExtension(file), StringComparer.OrdinalIgnoreCase);

    private static string[] NewestIn(Func<string, bool> isWanted, params string[] folders) =>
        [
            .. folders
                .Distinct()
                .Where(Directory.Exists)
                .SelectMany(static folder => Directory.EnumerateFiles(folder, "*", Search))
                .Distinct()
                .Where(isWanted)
                .OrderByDescending(File.GetLastWriteTimeUtc)
                .Take(MaxPictures),
        ];

    /// <summary>Returns the files of the scenes, which are written when they are needed for the first time.</summary>
    private async Task<IEnumerable<string>> SaveScenesAsync()
    {
        var album = new Album(Host.PictureFolder);
        using var unLoader = new AssetBundleMemoryUnLoader();
        foreach (var scene in Scenes.Where(scene => !File.Exists(FileOf(scene))))
        {
            var path = $"{MyResources.Root}Textures/Background/Background/{scene}0001.png";
            if (await MyResources.LoadAssetBundleAsync<Texture>(path, unLoader, Lifetime) is ImageTexture picture)
                await album.SaveAsync(scene, await App.Frame.Background(picture.EncodeQuickly, Lifetime));
        }
        return Scenes.Select(FileOf).Where(File.Exists);

        string FileOf(string scene) => Path.Combine(album.Folder, scene + ".png");
    }

    private static bool IsScene(string file) => Path.GetDirectoryName(file) == Host.PictureFolder;

    /// <summary>Finds the pictures, and adds a cell for each that has none yet.</summary>
    private async Task FillAsync()
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _filling);
        var files = await _find();
        cancel.ThrowIfCancellationRequested();
        Keep(files);
        _emptyText.Owner.Active = files.All(IsScene);
        foreach (var file in files)
        {
            if (!_cells.TryGetValue(file, out var cell))
            {
                var isMovie = Album.IsMovie(file);
                var small = isMovie
                    ? await TryShrinkMovieAsync(file)
                    : await App.Frame.Background(() => AlbumPicker.TryShrink(file, CellPixels), Lifetime);
                cancel.ThrowIfCancellationRequested();
                // Somebody who looks for a picture of theirs sees that it is there. A click on it says that it can't be used.
                if (small is null && _isAlbum)
                    continue;
                cell = AddCell(file, small is null ? null : ImageTexture.Decode(small), isMovie);
            }
            cell.Owner.SiblingIndex = int.MaxValue;
        }
    }

    /// <param name="file">What a click chooses.</param>
    /// <param name="texture">Null for a picture that can't be read.</param>
    /// <param name="isMovie">Whether it is marked as a movie.</param>
    private TextureImage AddCell(string file, ImageTexture? texture, bool isMovie)
    {
        var cell = _picture.Copy(_picture.Owner.Parent);
        if (texture != null)
        {
            cell.Texture = texture;
            cell.Part = SquareOf(texture);
        }
        cell.Owner.Find("UnreadableSign")!.Active = texture == null;
        cell.Owner.Find("MovieSign")!.Active = isMovie;
        cell.Owner.Active = true;
        On(cell.Owner.Require<Button>(), () => Choose(file));
        _cells.Add(file, cell);
        return cell;
    }

    /// <summary>Its first frame. Null if it can't be read.</summary>
    private static async Task<byte[]?> TryShrinkMovieAsync(string movie)
    {
        var frame = Path.Combine(Path.GetTempPath(), $"tesmira-{Guid.NewGuid():N}.png");
        try
        {
            using var ffmpeg = new Ffmpeg("-i", "file:" + movie, "-frames:v", "1", "file:" + frame);
            await ffmpeg.RunAsync(static _ => { });
            return await App.Frame.Background(() => AlbumPicker.TryShrink(frame, CellPixels), default);
        }
        catch (IOException)
        {
            return null;
        }
        finally
        {
            File.Delete(frame);
        }
    }

    /// <summary>
    /// The middle of a wide picture, and what is around the faces in a higher one: in a photo of the whole window these are a little above the middle, in
    /// pictures of avatars at the upper end.
    /// </summary>
    private static Rect SquareOf(Texture texture)
    {
        float side = Math.Min(texture.Width, texture.Height);
        var size = new Vector2(side / texture.Width, side / texture.Height);
        var height = size.Y < 0.7f ? 2 / 3f : 1;
        return new Rect((1 - size.X) / 2, (1 - size.Y) * height, size.X, size.Y);
    }

    private void Choose(string? file)
    {
        CancellationTokenSourceHelper.SafeRelease(ref _filling);
        if (_isAlbum && file != null)
            PutAside();
        else
            Hide();
        _choice?.TrySetResult(file);
    }
}
