using System.Buffers.Text;

namespace Tesmira.Features;

/// <summary>
/// An image that the owner shows beside the avatar. Viewers get its address, or the bytes of its file.
/// </summary>
public sealed class LivePresentationService(
    SarnetMotionSyncService stream,
    DialogFactory dialogFactory,
    IConfiguration configuration,
    ProfileService profileService,
    NetworkImageRepository networkImageRepository
)
{
    public const int MaxImageBytes = 512000;

    /// <summary>A small file can hold so many pixels that every viewer's program would run out of memory.</summary>
    private const int MaxImagePixels = 2048 * 2048;
    private const string PrefixUrlHttp = "http";
    private const string MessageFileReadError = "画像ファイル読み出しエラー。";
    private const string MessageImageDownloadError = "画像ダウンロードエラー。URLを見直してください。";
    private const string MessageImageDownloadErrorMayTruncated = "画像ダウンロードエラー。コメント長制限によりURLが削減されているかもしれません。";

    /// <summary>Comments are cut at a limit. An address as long as this may be incomplete, and the message about its failure says so.</summary>
    private const int MaxUrlLengthDueToCommentLimit = 63;
    private const SarnetAdditionalDataId Id = SarnetAdditionalDataId.PresentationImage;

    private IDisposable? _viewing;
    private Vector2 _maxSize;
    private ImageTexture? _texture;

    /// <summary>The image that was requested last. A download of another one that finishes later is discarded.</summary>
    private string? _requested;

    /// <summary>Where the image is shown. Images are fitted into the size that this has when it is set; only the owner can tap it.</summary>
    public TextureImage? PresentationImage
    {
        get;
        set
        {
            field = value;
            _requested = null;
            if (value != null)
            {
                _maxSize = value.Owner.Rect.Area.Size;
                value.HitTarget = !stream.IsViewer;
            }
        }
    }

    /// <summary>Whether the user may show images: partners, developers and insiders may, and in development everybody.</summary>
    public bool IsSendAvailable => configuration.Env == DeploymentTarget.Development || (int)profileService.InternalType is >= 1 and <= 3;

    /// <param name="url">A web address, or a file.</param>
    public void LoadAndSendImage(string? url)
    {
        _requested = url;
        if (string.IsNullOrEmpty(url) || PresentationImage == null || !IsSendAvailable)
            return;
        if (IsUrl(url))
            SendUrlAsync(url, PresentationImage.Lifetime).Forget();
        else
            SendFileAsync(url, PresentationImage.Lifetime).Forget();
    }

    public void CloseImage()
    {
        Show(null);
        stream.MotionDataBuilder.AdditionalTrackBuilder.RemoveAdditionalData(Id);
    }

    public void StartSyncPresentationImageForViewer()
    {
        if (!stream.IsViewer || _viewing is not null)
            return;
        Show(null);
        _viewing = stream.ReceivedAdditionalData.Subscribe(_ => Receive());
    }

    public void StopSyncPresentationImageForViewer()
    {
        if (!stream.IsViewer || _viewing is null)
            return;
        _viewing.Dispose();
        _viewing = null;
        _requested = null;
        Show(null);
    }

    private static bool IsUrl(string value) => value.StartsWith(PrefixUrlHttp, StringComparison.Ordinal);

    /// <summary>Null for a file that is no image, or a too large one. Decodes beside the main thread, which goes on drawing.</summary>
    private static Task<ImageTexture?> DecodeAsync(byte[] file, CancellationToken cancellationToken)
    {
        return Task.Run(Decode, CancellationToken.None).WaitAsync(cancellationToken);

        ImageTexture? Decode()
        {
            try
            {
                return ImageTexture.PixelCountOf(file) <= MaxImagePixels ? ImageTexture.Decode(file) : null;
            }
            catch (InvalidDataException)
            {
                return null;
            }
        }
    }

    private async Task<ImageTexture?> DownloadAsync(string url, CancellationToken cancellationToken) =>
        await networkImageRepository.GetImageRawDataAsync(url, cancellationToken) is { Ok: true, Result: var file }
            ? await DecodeAsync(file, cancellationToken)
            : null;

    /// <summary>Reads at most one byte more than may be sent, which shows that a file is too large. Empty for what cannot be read.</summary>
    private static byte[] ReadFile(string url)
    {
        try
        {
            using var file = File.OpenRead(url.StartsWith("file:", StringComparison.Ordinal) ? new Uri(url).LocalPath : url);
            var bytes = new byte[MaxImageBytes + 1];
            return bytes[..file.ReadAtLeast(bytes, bytes.Length, throwOnEndOfStream: false)];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException or UriFormatException)
        {
            return [];
        }
    }

    private async Task SendUrlAsync(string url, CancellationToken cancellationToken)
    {
        if (await DownloadAsync(url, cancellationToken) is not { } texture)
        {
            await dialogFactory.NotifyAsync(
                url.Length >= MaxUrlLengthDueToCommentLimit ? MessageImageDownloadErrorMayTruncated : MessageImageDownloadError,
                cancellationToken
            );
            return;
        }
        if (_requested != url)
        {
            texture.Destroy();
            return;
        }
        Show(texture);
        Send(url);
    }

    private async Task SendFileAsync(string url, CancellationToken cancellationToken)
    {
        var bytes = await Task.Run(() => ReadFile(url)).WaitAsync(cancellationToken);
        if (bytes.Length > MaxImageBytes)
            await dialogFactory.NotifyAsync(Localizer.GetString(Label.ServerErrorImageSizeLarge), cancellationToken);
        // Only images are sent, since any other file may be private.
        else if (await DecodeAsync(bytes, cancellationToken) is not { } texture)
            await dialogFactory.NotifyAsync(MessageFileReadError, cancellationToken);
        else
        {
            Show(texture);
            Send(Convert.ToBase64String(bytes));
        }
    }

    private void Send(string value)
    {
        if (!stream.IsViewer)
            stream.MotionDataBuilder.AdditionalTrackBuilder.SetAdditionalData(Id, value);
    }

    private void Receive()
    {
        if (PresentationImage == null)
            return;
        var value = stream.MotionDataConsumer.AdditionalTrackConsumer.GetAdditionalData(Id);
        // A value comes again while its image is shown, or still being downloaded.
        if (value == "" || (value is not null && value == _requested))
            return;
        _requested = value;
        if (value is null)
            Show(null);
        else if (IsUrl(value) || Base64.IsValid(value))
            ShowReceivedAsync(value, PresentationImage.Lifetime).Forget();
    }

    /// <param name="value">The image's address, or its file.</param>
    private async Task ShowReceivedAsync(string value, CancellationToken cancellationToken)
    {
        var isUrl = IsUrl(value);
        var texture = isUrl ? await DownloadAsync(value, cancellationToken) : await DecodeAsync(Convert.FromBase64String(value), cancellationToken);
        if (_requested != value)
            texture?.Destroy();
        else if (texture != null)
            Show(texture);
        else if (isUrl)
            // A download may work the next time.
            _requested = null;
    }

    /// <summary>Shows the image in place of the one before; null hides it.</summary>
    private void Show(ImageTexture? texture)
    {
        if (_texture != null)
            _texture.Destroy();
        _texture = texture;
        var image = PresentationImage;
        if (image == null)
            return;
        image.Owner.Active = texture != null;
        image.Texture = texture;
        if (texture != null)
            image.Owner.Rect.SetSize(new Vector2(texture.Width, texture.Height) * MathF.Min(_maxSize.X / texture.Width, _maxSize.Y / texture.Height));
    }
}
