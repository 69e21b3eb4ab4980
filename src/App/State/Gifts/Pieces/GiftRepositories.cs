using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The lists of questions and riddles. A list that can't be loaded or parsed is empty.</summary>
public sealed class GiftTextRepository(IHttpClient httpClient, IConfiguration configuration)
{
    /// <summary>A short timeout: a card is only visible for 20 seconds, and has texts of its own as a fallback.</summary>
    private const float TimeoutSeconds = 3;

    public Task<List<string>> GetQuestionsAsync(CancellationToken cancel) =>
        FetchAsync("gift/questionboard.json", static file => file.QuestionBoard, cancel);

    public Task<List<string>> GetRiddlesAsync(string fileName, CancellationToken cancel) =>
        FetchAsync($"gift/{fileName}.json", static file => file.Riddle, cancel);

    private async Task<List<string>> FetchAsync(string path, Func<ListFile, Entry?[]?> entriesOf, CancellationToken cancel)
    {
        var images = new NetworkImageRepository(httpClient);
        var response = await Timeouts.AskAsync(wait => images.GetImageRawDataAsync(configuration.CdnUrlPrefix + path, wait), TimeoutSeconds, cancel);
        cancel.ThrowIfCancellationRequested();
        try
        {
            var file = response.Ok ? JsonSerializer.Deserialize<ListFile>(response.Result, JsonSerializerOptions.Web) : null;
            return [.. ((file is null ? null : entriesOf(file)) ?? []).Select(static entry => entry?.Content ?? "")];
        }
        catch (JsonException)
        {
            return [];
        }
    }

    private sealed record ListFile(Entry?[]? QuestionBoard, Entry?[]? Riddle);

    private sealed record Entry(string? Content);
}

/// <summary>The images that the image server makes for one gift of the live. A failed request returns null.</summary>
public sealed class GiftImageRepository(AppGatewayServer server, NetworkImageRepository images, IConfiguration configuration, LiveService liveService)
{
    /// <summary>Has a text rendered, and returns the id of the image.</summary>
    public async Task<int?> CreateCaptionGiftAsync(int entityId, GiftCaption caption, CancellationToken cancel)
    {
        var font = new
        {
            type = caption.FontType,
            color = caption.Color,
            lineSpacing = caption.LineSpacing,
            charSpacing = caption.CharSpacing,
            size = caption.Size,
            align = caption.Align,
        };
        var post = new
        {
            caption = new
            {
                prefix = PrefixOf(entityId),
                width = caption.Width,
                height = caption.Height,
                font,
                text = caption.Text,
            },
        };
        var response = await server.RequestServerWithTypeAsync<object, CaptionGiftResponse>(
            post,
            server.MakeAppGatewayRequestUri("api/v1/image/caption/create"),
            cancel
        );
        return response.Ok ? response.Result?.Payload?.Caption?.Id : null;
    }

    public Task<ImageTexture?> FetchCaptionGiftAsync(int entityId, int captionId, CancellationToken cancel) =>
        FetchAsync($"api/v1/caption/{PrefixOf(entityId)}/{captionId}", cancel);

    public Task<ImageTexture?> FetchSenderProfileImageAsync(int entityId, CancellationToken cancel) =>
        FetchAsync($"api/v1/image/gift-profile/{liveService.MediaId.Value}/{entityId}/512", cancel);

    private string PrefixOf(int entityId) => $"{liveService.MediaId.Value}_{entityId}";

    private async Task<ImageTexture?> FetchAsync(string path, CancellationToken cancel) =>
        await images.GetImageAsync(configuration.ImageServerUrlPrefix + path, cancel) is { Ok: true } response ? response.Result : null;

    private sealed record CaptionGiftResponse(bool Ok, CaptionPayload? Payload);

    private sealed record CaptionPayload(CreatedCaption? Caption);

    private sealed record CreatedCaption(int Id);
}

/// <summary>How the server is to render a text, in pixels.</summary>
public sealed class GiftCaption
{
    [Authored]
    public int Width { get; set; } = 512;

    [Authored]
    public int Height { get; set; } = 256;

    [Authored]
    public string FontType { get; set; } = "bold";

    [Authored]
    public string Color { get; set; } = "#FFFFFF";

    [Authored]
    public int LineSpacing { get; set; }

    [Authored]
    public int CharSpacing { get; set; }

    [Authored]
    public int Size { get; set; } = 64;

    [Authored]
    public string Align { get; set; } = "center";

    /// <summary>The text to render. When it is empty, users' names are rendered.</summary>
    [Authored]
    public string Text { get; set; } = "";
}
