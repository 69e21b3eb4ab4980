namespace Tesmira.Desktop;

// Photos and movies of the album, one after another.
internal sealed partial class PicturePreview : IArrowReader
{
    /// <summary>The longer side of a photo that is shown large.</summary>
    private const int PhotoPixels = 1600;

    private readonly AsyncLock _opening = new();

    /// <summary>What is shown of the album. It ends when the next has replaced it.</summary>
    private readonly SerialDisposable _opened = new();

    [Authored]
    private readonly Button _previousButton;

    [Authored]
    private readonly Button _nextButton;

    [Authored]
    private readonly Button _deleteButton;

    private List<string> _files = [];
    private int _index;

    /// <summary>The file that is seen. It stays until the next has opened, also if it has just been deleted.</summary>
    private string _seen = "";

    /// <summary>Left and right go through the album.</summary>
    public bool ReadsArrows => IsShown && _files.Count > 0 && _doneButton.Owner.IsInReach();

    /// <summary>Completes when the user has closed the preview.</summary>
    /// <param name="file">The one to begin with.</param>
    public async Task BrowseAsync(List<string> files, string file)
    {
        // It may have been deleted meanwhile.
        if (!files.Contains(file))
            return;
        _files = files;
        await GoToAsync(files.IndexOf(file));
        if (files.Count > 0)
            await AskAsync(_titleLabel, _source, isSaved: true, [_deleteButton, _doneButton]);
        _files = [];
        ShowArrows();
        _opened.Disposable = null;
    }

    private void InstallAlbum()
    {
        On(_previousButton, () => StepAsync(-1));
        On(_nextButton, () => StepAsync(1));
        On(_deleteButton, AskToDelete);
        App.Input.Keys.Where(_ => ReadsArrows).Subscribe(press => StepAsync(StepOf(press.Key)).Forget()).AddTo(this);
        _opened.AddTo(this);
    }

    private static int StepOf(Key key) =>
        key switch
        {
            Key.Left => -1,
            Key.Right => 1,
            _ => 0,
        };

    private async Task StepAsync(int step)
    {
        if (step != 0 && _index + step >= 0 && _index + step < _files.Count)
            await _opening.TryRunAsync(_ => GoToAsync(_index + step), Lifetime);
    }

    private void AskToDelete()
    {
        if (_files.Contains(_seen))
            Host.Get<DeleteQuestion>().Ask(() => DeleteAsync(_seen).Forget());
    }

    private async Task DeleteAsync(string file)
    {
        try
        {
            File.Delete(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Host.ShowNotice(Localizer.GetString(Label.HostAlbumNotDeleted), error.Message);
            return;
        }
        _files.Remove(file);
        await _opening.RunAsync(_ => GoToAsync(_index), Lifetime);
    }

    /// <summary>Shows the file at this place, or the next that can be read: some may have been deleted meanwhile. After the last, the preview closes.</summary>
    private async Task GoToAsync(int index)
    {
        var files = _files;
        while (files.Count > 0)
        {
            index = Math.Min(index, files.Count - 1);
            var file = files[index];
            if (await OpenAsync(file) is not var (source, opened))
            {
                files.Remove(file);
                continue;
            }
            if (files != _files || Host.Get<DeleteQuestion>().IsShown)
            {
                // The user has closed the preview, or wants to delete the one before.
                opened.Dispose();
                return;
            }
            _index = files.IndexOf(file);
            _seen = file;
            _source = source;
            _titleLabel = Album.IsMovie(file) ? Label.StreamingCameraVideo : Label.StreamingCameraPhoto;
            _title.Text = Localizer.GetString(_titleLabel);
            ShowPicture();
            ShowArrows();
            _opened.Disposable = opened;
            return;
        }
        Back();
    }

    private void ShowArrows()
    {
        _previousButton.Owner.Active = _index > 0 && _files.Count > 0;
        _nextButton.Owner.Active = _index < _files.Count - 1;
    }

    /// <summary>Null if the file can't be read.</summary>
    private async Task<(Func<Texture?> Source, IDisposable Opened)?> OpenAsync(string file)
    {
        if (Album.IsMovie(file))
            return File.Exists(file) ? await OpenMovieAsync(file) : null;
        if (await App.Frame.Background(() => AlbumPicker.TryShrink(file, PhotoPixels), Lifetime) is not { } png)
            return null;
        var photo = ImageTexture.Decode(png);
        return (() => photo, Disposable.Create(() => photo.Destroy()));
    }
}
