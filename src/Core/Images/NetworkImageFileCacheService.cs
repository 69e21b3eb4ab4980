using System.Security.Cryptography;
using System.Text;

namespace Tesmira.Core;

/// <summary>
/// Pictures by address that outlast the program. A file counts only while the check file beside it fits, so that half a one is never
/// shown. Each call gives a texture that belongs to the caller; in place of a picture that cannot be had it is plain.
/// </summary>
public sealed class NetworkImageFileCacheService(NetworkImageRepository networkImageRepository, string folder) : IDisposable
{
    private static readonly byte[] Plain = [0xEE, 0xF2, 0xF8, 0xFF];
    private readonly Dictionary<string, Task<byte[]?>> _downloads = [];
    private CancellationTokenSource? _cts;

    public async Task<ImageTexture> GetTextureAsync(string url, CancellationToken cancellationToken)
    {
        var file = Path.Combine(folder, Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(url))));
        if (!_downloads.TryGetValue(file, out var download))
        {
            if (await Task.Run(() => ReadSound(file), cancellationToken) is { } stored && Decode(stored) is { } known)
                return known;
            _cts ??= new CancellationTokenSource();
            if (!_downloads.TryGetValue(file, out download))
                _downloads[file] = download = DownloadAsync(url, file, _cts.Token);
        }
        var bytes = await download.WaitAsync(cancellationToken);
        return (bytes is null ? null : Decode(bytes)) ?? MakePlain();
    }

    /// <summary>Ends the downloads and deletes all files; gives their number.</summary>
    public int ClearCache()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
        if (!Directory.Exists(folder))
            return 0;
        var files = Directory.GetFiles(folder);
        foreach (var file in files)
            File.Delete(file);
        return files.Length;
    }

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _cts);

    private async Task<byte[]?> DownloadAsync(string url, string file, CancellationToken cancel)
    {
        try
        {
            await App.Frame.Next(cancel); // the entry must stand before it can be removed
            var response = await networkImageRepository.GetImageRawDataAsync(url, cancel);
            if (!response.Ok)
                return null;
            await Task.Run(() => Store(file, response.Result), cancel);
            return response.Result;
        }
        finally
        {
            _downloads.Remove(file);
        }
    }

    private void Store(string file, byte[] bytes)
    {
        try
        {
            Directory.CreateDirectory(folder);
            File.WriteAllBytes(file, bytes);
            File.WriteAllText(CheckOf(file), Digest(bytes));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"A picture is shown but could not be kept: {error.Message}");
        }
    }

    private static byte[]? ReadSound(string file)
    {
        if (!File.Exists(file) || !File.Exists(CheckOf(file)))
            return null;
        var bytes = File.ReadAllBytes(file);
        return File.ReadAllText(CheckOf(file)).Trim() == Digest(bytes) ? bytes : null;
    }

    private static ImageTexture? Decode(byte[] bytes)
    {
        try
        {
            return ImageTexture.Decode(bytes);
        }
        catch (InvalidDataException)
        {
            return null;
        }
    }

    private static ImageTexture MakePlain()
    {
        var texture = new ImageTexture(1, 1);
        Plain.CopyTo(texture.Pixels);
        texture.Apply();
        return texture;
    }

    private static string CheckOf(string file) => file + ".info";

    private static string Digest(byte[] bytes) => Convert.ToHexStringLower(MD5.HashData(bytes));
}
