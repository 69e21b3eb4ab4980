namespace Tesmira.Core;

/// <summary>Downloads images, without a cache.</summary>
public sealed class NetworkImageRepository(IHttpClient httpClient)
{
    /// <summary>Prefix of the folder into which the host's picker copies files. No other file is read, whatever URL a server sends.</summary>
    public const string PickedFolderPrefix = "tesmira-picked-";

    public Task<APIResponse<ImageTexture>> GetImageAsync(string url, CancellationToken cancellationToken) =>
        ReadFileAsync(url, static bytes => ImageTexture.Decode(bytes), cancellationToken)
        ?? httpClient.GetTextureAsync(url, cancellationToken: cancellationToken);

    public Task<APIResponse<byte[]>> GetImageRawDataAsync(string url, CancellationToken cancellationToken) =>
        ReadFileAsync(url, static bytes => bytes, cancellationToken) ?? httpClient.GetBinaryAsync(url, cancellationToken: cancellationToken);

    /// <summary>Starts the download when it is subscribed to. A failure ends the stream with an <see cref="HttpRequestException"/>.</summary>
    public Observable<ImageTexture> GetImageWWW(string url) =>
        Observable.FromAsync(async cancel =>
            await GetImageAsync(url, cancel) is var response && response.Ok
                ? response.Result
                : throw new HttpRequestException(response.Error.ToDebugString())
        );

    /// <summary>Reads a "file:" URL that comes from the host's picker. Null for every other URL.</summary>
    private static Task<APIResponse<T>>? ReadFileAsync<T>(string url, Func<byte[], T> read, CancellationToken cancel)
    {
        return
            url.StartsWith("file:///", StringComparison.Ordinal)
            && Uri.TryCreate(url, UriKind.Absolute, out var address)
            && !address.IsUnc
            && Path.GetFileName(Path.GetDirectoryName(address.LocalPath))?.StartsWith(PickedFolderPrefix) == true
            ? ReadAsync()
            : null;

        async Task<APIResponse<T>> ReadAsync()
        {
            try
            {
                return new(read(await File.ReadAllBytesAsync(new Uri(url).LocalPath, cancel)));
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException)
            {
                return new(ErrorHandler.MakePumloError(ClientErrorCode.FileRead, debugLog: error.Message));
            }
        }
    }
}
