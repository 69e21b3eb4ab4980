using System.Globalization;

namespace Tesmira.Core;

/// <summary>URLs for the image server.</summary>
public static class NetworkImageUtil
{
    /// <summary>Adds the size to the URL, to which the image server then scales the image. An empty URL stays empty.</summary>
    public static string GetResizedUrl(string url, int size) =>
        string.IsNullOrEmpty(url) ? url : $"{url.TrimEnd('/')}/{size.ToString(CultureInfo.InvariantCulture)}";
}
