namespace Tesmira.Features;

/// <summary>Asks the host to play videos. Each call tells whether it did.</summary>
public sealed class YouTubeService(INativeInterfaceOutput nativeInterfaceOutput, AppDataHolder appDataHolder)
{
    private const int MaxVideoIdLength = 16;

    public bool AvailableYouTube => appDataHolder.RemoteConfig.CurrentValue.AvailableYouTubeButton;

    /// <summary>Whether the id can be put into a URL without changing the URL's meaning.</summary>
    public static bool IsYouTubeVideoIdSafe(string? videoId) =>
        videoId is { Length: > 0 and <= MaxVideoIdLength }
        && videoId.All(static character => char.IsAsciiLetterOrDigit(character) || character is '-' or '_');

    public bool OpenYouTube() => Open(NativeEventOutput.MakeYouTubeViewOpenEvent());

    public bool OpenYouTube(string videoId) => IsYouTubeVideoIdSafe(videoId) && Open(NativeEventOutput.MakeYouTubeViewOpenEvent(videoId));

    private bool Open(Dictionary<string, object?> request)
    {
        if (AvailableYouTube)
            nativeInterfaceOutput.SendEvent(request);
        return AvailableYouTube;
    }
}
