namespace Tesmira.Desktop;

/// <summary>Shows a photo or a movie that the user has taken: with a note where it was saved, or with the question whether to keep it.</summary>
internal sealed partial class PicturePreview : HostScreen
{
    private const int MovieSide = 640;

    private const float MaxHeight = 400;

    /// <summary>If the movie has no first frame by then, the preview opens without an image.</summary>
    private const float FirstFrameTimeout = 5;

    private readonly SemaphoreSlim _lock = new(1);

    [Authored]
    private readonly TextGraphic _title;

    [Authored("PreviewPicture")]
    private readonly TextureImage _picture;

    [Authored]
    private readonly LayoutItem _frame;

    [Authored]
    private readonly SceneObject _saved;

    [Authored]
    private readonly Button _folderButton;

    [Authored]
    private readonly Button _doneButton;

    [Authored]
    private readonly Button _retakeButton;

    [Authored]
    private readonly Button _keepButton;

    [Authored]
    private readonly Button _movieButton;

    private string _titleLabel = "";
    private Func<Texture?> _source = static () => null;
    private TaskCompletionSource<bool>? _answer;

    public override void Install()
    {
        On(_doneButton, Back);
        On(_retakeButton, Back);
        On(_movieButton, () => Answer(true));
        On(_keepButton, () => Answer(true));
        On(_folderButton, static () => DefaultPrograms.ShowFolderAsync(Album.OfUser.Folder));
        // A call puts the whole screen aside.
        App.UnsavedWork.ReportEdits(() => (IsShown || IsAside) && _retakeButton.Owner.Active, putAside: static () => null).AddTo(this);
        InstallAlbum();
    }

    public override void Back() => Answer(false);

    /// <summary>Completes when the user has closed it: true if they want to continue with the shorts camera.</summary>
    public Task<bool> ShowAsync(Texture picture, bool offersMovie) =>
        AskAsync(Label.StreamingCameraPhoto, () => picture, isSaved: true, offersMovie ? [_movieButton, _doneButton] : [_doneButton]);

    public async Task ShowMovieAsync(string file, bool comesByItself = false)
    {
        var (source, movie) = await OpenMovieAsync(file);
        using (movie)
        {
            if (comesByItself)
                await Interruption.WaitForTurnAsync(Lifetime);
            await AskAsync(Label.StreamingCameraVideo, source, isSaved: true, [_doneButton]);
        }
    }

    /// <summary>Returns true to keep the photo, false to take another.</summary>
    public Task<bool> AskToKeepAsync(Texture picture) =>
        AskAsync(Label.StreamingCameraPhoto, () => picture, isSaved: false, [_retakeButton, _keepButton]);

    /// <summary>Shows a stamp large. Returns true to save it.</summary>
    public Task<bool> ShowStampAsync(string titleLabel, Texture stamp) => AskAsync(titleLabel, () => stamp, isSaved: false, [_keepButton]);

    protected override void OnUpdate()
    {
        if (IsShown)
            ShowPicture();
    }

    private async Task<(Func<Texture?> Source, IDisposable Opened)> OpenMovieAsync(string file)
    {
        var movie = App.CameraDevices.OpenVideo(file, MovieSide, MovieSide, MovieWriter.FrameRate);
        await App.Frame.Until(() => movie.Texture != null, FirstFrameTimeout, Lifetime);
        return (() => movie.Texture, movie);
    }

    private void ShowPicture()
    {
        if (_source() is not { } picture)
            return;
        _picture.Texture = picture;
        var ratio = (float)picture.Width / picture.Height;
        _picture.Owner.Require<KeepAspect>().Ratio = ratio;
        // While one looks through the album, its arrows stay where they are.
        var isAlone = _files.Count < 2;
        var width = _frame.Owner.Rect.Area.Width;
        _frame.PreferredHeight = isAlone && width > 0 ? Math.Min(MaxHeight, width / ratio) : MaxHeight;
    }

    private async Task<bool> AskAsync(string titleLabel, Func<Texture?> source, bool isSaved, Button[] buttons)
    {
        await _lock.WaitAsync(Lifetime);
        try
        {
            _source = source;
            _picture.Texture = null;
            ShowPicture();
            _title.Text = Localizer.GetString(titleLabel);
            _saved.Active = isSaved;
            foreach (var button in (Button[])[_retakeButton, _movieButton, _keepButton, _deleteButton, _doneButton])
                button.Owner.Active = buttons.Contains(button);
            _answer = new TaskCompletionSource<bool>();
            Show();
            return await _answer.Task;
        }
        finally
        {
            _lock.Release();
        }
    }

    private void Answer(bool keep)
    {
        Hide();
        _answer?.TrySetResult(keep);
    }
}
