/*
 * Answers the view's request for a picture with the address of a PNG copy, never with the chosen
 * file itself. AskAsync finds the file, from a journey's queue, the system's dialog or the picture
 * sheet; ToPng checks and shrinks it; PickAsync writes the copy and sends its address. The copies
 * share one temporary folder, which is made at the first pick and deleted with this handler.
 * TryShrink offers the same conversion to other callers, with null in place of an exception.
 */
using SkiaSharp;

namespace Tesmira.Desktop;

/// <summary>Lets the user choose an image. The view receives a copy that is upright, of a sensible size, and without metadata.</summary>
internal sealed class AlbumPicker : HostHandler
{
    private const int MaxSide = 1600;
    private const long MaxFileBytes = 64 << 20;
    private const long MaxPixels = 100_000_000;

    private readonly Queue<string> _filesFromJourney = [];
    private string? _copies;
    private bool _isOpen;

    public override void Install() => On("AlbumPicker", "Open", _ => PickAsync());

    protected override void OnDestroy()
    {
        if (_copies != null)
            Directory.Delete(_copies, recursive: true);
    }

    /// <summary>The file that the next picker returns, relative to the built content. Without one, an offscreen program shows the picture sheet.</summary>
    [Step("pick")]
    private static void Pick(string file) => Host.Get<AlbumPicker>()._filesFromJourney.Enqueue(Path.GetFullPath(file, AppSetup.ContentFolder));

    private async Task PickAsync()
    {
        try
        {
            if (await AskAsync() is not { } file)
                return;
            _copies ??= Directory.CreateTempSubdirectory(NetworkImageRepository.PickedFolderPrefix).FullName;
            var copy = Path.Combine(_copies, Guid.NewGuid() + ".png");
            // Decoding and encoding a large picture takes a while, so it runs on the thread pool
            // and not on the caller's thread.
            await Task.Run(() => File.WriteAllBytes(copy, ToPng(file, MaxSide)));
            Host.SendToView("AlbumPicker", "Select", new { url = new Uri(copy).AbsoluteUri });
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            Host.ShowNotice(Localizer.GetString(Label.HostPickerNoPicture), error.Message);
        }
    }

    private async Task<string?> AskAsync()
    {
        // With an empty queue, file is null here, so a second request while a dialog is open ends
        // without a message.
        if (_filesFromJourney.TryDequeue(out var file) || _isOpen)
            return file;
        _isOpen = true;
        try
        {
            // The end of this handler's lifetime ends the wait, even if the dialog has not been
            // answered.
            return await FileDialog.OpenAsync().WaitAsync(Lifetime);
        }
        catch (PlatformNotSupportedException error)
        {
            App.Log.Info($"The system has no dialog for choosing files: {error.Message}");
            return await Host.Get<PictureSheet>().ChooseAsync();
        }
        finally
        {
            _isOpen = false;
        }
    }

    /// <summary>Null for a file that is no image, or that is gone.</summary>
    public static byte[]? TryShrink(string file, int maxSide)
    {
        try
        {
            return ToPng(file, maxSide);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            return null;
        }
    }

    /// <summary>Fails with an <see cref="InvalidDataException"/> when the file is not an image.</summary>
    public static byte[] ToPng(string file, int maxSide)
    {
        // An empty or too large file is never read; it ends in the same exception as one that
        // can't be decoded.
        using var image = new FileInfo(file).Length is > 0 and <= MaxFileBytes ? SKImage.FromEncodedData(File.ReadAllBytes(file)) : null;
        // Multiplied as long, since 50000 x 50000 would overflow an int and could slip under the
        // limit.
        if (image is null || (long)image.Width * image.Height > MaxPixels)
            throw new InvalidDataException(Path.GetFileName(file));
        // Never enlarges: 4000 x 3000 with a maxSide of 1600 gives 0.4, so 1600 x 1200, while 800
        // x 600 keeps its size.
        var scale = Math.Min(1, (float)maxSide / Math.Max(image.Width, image.Height));
        // A very narrow picture would round down to no pixels: 5000 x 2 at 0.32 has a height of
        // 0.64, which becomes 1.
        using var scaled = new SKBitmap(Math.Max(1, (int)(image.Width * scale)), Math.Max(1, (int)(image.Height * scale)));
        using var pixels = scaled.PeekPixels();
        if (!image.ScalePixels(pixels, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)))
            throw new InvalidDataException(Path.GetFileName(file));
        using var png = scaled.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }
}
