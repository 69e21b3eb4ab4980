using System.Security.Cryptography;
using System.Text;

namespace Tesmira.Core;

/// <summary>
/// Disk cache of images by URL. A file is only used if the checksum file beside it matches, so that a partly written one is
/// never shown. Each call returns a texture that belongs to the caller; if the image can't be loaded, it is a plain dummy.
/// </summary>
public sealed class NetworkImageFileCacheService(NetworkImageRepository networkImageRepository, string folder) : IDisposable
{
    private const string Dummy = "Util/dummy";

    /// <summary>The checksum covers only the beginning of a file, so that a large one costs little.</summary>
    private const int MaxMD5ComputeLength = 10240;

    /// <summary>Local servers get a new address at each start, so most old files will never be requested again.</summary>
    private static readonly TimeSpan MaxFileAge = TimeSpan.FromDays(7);

    private static readonly byte[] Salt = "t3sm1raT3xtur3Cach3Ch3ck26"u8.ToArray();
    private readonly Dictionary<string, Task<byte[]?>> _downloads = [];
    private CancellationTokenSource? _cts;
    private bool _hasDeletedOldFiles;

    /// <summary>Whether the texture stands in for an image that couldn't be loaded.</summary>
    public static bool IsDummy(Texture texture) => texture.Name == Dummy;

    public async Task<ImageTexture> GetTextureAsync(string url, CancellationToken cancellationToken) =>
        await TryGetAsync(url, isChecked: true, cancellationToken) ?? MakeDummy();

    /// <summary>For images that stay visible: retries until the image has loaded.</summary>
    public async Task<ImageTexture> WaitForTextureAsync(string url, CancellationToken cancellationToken) =>
        (
            await NetworkUtil.RepeatUntilAsync(
                static texture => texture != null,
                () => TryGetAsync(url, isChecked: true, cancellationToken),
                cancellationToken
            )
        )!;

    /// <summary>Neither reads nor writes a checksum file.</summary>
    public async Task<ImageTexture> GetTextureWithoutMD5CheckAsync(string url, CancellationToken cancellationToken) =>
        await TryGetAsync(url, isChecked: false, cancellationToken) ?? MakeDummy();

    /// <summary>Cancels the downloads and deletes all files. Returns how many were deleted; one that can't be deleted stays.</summary>
    public int ClearCache()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
        if (!Directory.Exists(folder))
            return 0;
        return Directory.GetFiles(folder).Count(TryDelete);
    }

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _cts);

    private static bool IsOld(string file) => DateTime.UtcNow - File.GetLastWriteTimeUtc(file) > MaxFileAge;

    private static bool TryDelete(string file)
    {
        try
        {
            File.Delete(file);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"A kept picture cannot be deleted: {error.Message}");
            return false;
        }
    }

    private async Task<ImageTexture?> TryGetAsync(string url, bool isChecked, CancellationToken cancellationToken)
    {
        var file = Path.Combine(folder, Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(url))));
        if (!_downloads.TryGetValue(file, out var download))
        {
            if (Decode(await App.Frame.Background(() => Read(file, isChecked), cancellationToken)) is { } cached)
                return cached;
            _cts ??= new CancellationTokenSource();
            // Another call may have begun the download while the disk was read.
            if (!_downloads.TryGetValue(file, out download))
            {
                download = DownloadAsync(url, file, isChecked, _cts.Token);
                _downloads[file] = download;
            }
        }
        return Decode(await download.WaitAsync(cancellationToken));
    }

    private async Task<byte[]?> DownloadAsync(string url, string file, bool isChecked, CancellationToken cancel)
    {
        try
        {
            await App.Frame.Next(cancel); // the caller must add the entry before it is removed below
            var response = await networkImageRepository.GetImageRawDataAsync(url, cancel);
            if (!response.Ok)
                return null;
            await Task.Run(() => Store(file, response.Result, isChecked), cancel);
            return response.Result;
        }
        finally
        {
            _downloads.Remove(file);
        }
    }

    /// <summary>The checksum file is written last, so that it never confirms a partly written image.</summary>
    private void Store(string file, byte[] bytes, bool isChecked)
    {
        try
        {
            Directory.CreateDirectory(folder);
            if (!Interlocked.Exchange(ref _hasDeletedOldFiles, true))
                _ = Directory.GetFiles(folder).Where(IsOld).Count(TryDelete);
            File.Delete(ChecksumFileOf(file));
            File.WriteAllBytes(file, bytes);
            if (isChecked)
                File.WriteAllText(ChecksumFileOf(file), Digest(bytes));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"A picture is shown but could not be kept: {error.Message}");
        }
    }

    /// <summary>Null for a file that is missing, unreadable or damaged: it is then downloaded again.</summary>
    private static byte[]? Read(string file, bool isChecked)
    {
        try
        {
            var bytes = File.Exists(file) ? File.ReadAllBytes(file) : null;
            return bytes is null || !isChecked || File.ReadAllText(ChecksumFileOf(file)).Trim() == Digest(bytes) ? bytes : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    private static ImageTexture? Decode(byte[]? bytes)
    {
        try
        {
            return bytes is null ? null : ImageTexture.Decode(bytes);
        }
        catch (InvalidDataException)
        {
            return null;
        }
    }

    private static ImageTexture MakeDummy()
    {
        var texture = new ImageTexture(1, 1) { Name = Dummy };
        ReadOnlySpan<byte> pale = [0xEE, 0xF2, 0xF8, 0xFF];
        pale.CopyTo(texture.Pixels);
        texture.Apply();
        return texture;
    }

    private static string ChecksumFileOf(string file) => file + ".info";

    private static string Digest(byte[] bytes) =>
        Convert.ToHexStringLower(MD5.HashData([.. bytes.AsSpan(0, Math.Min(bytes.Length, MaxMD5ComputeLength)), .. Salt]));
}
