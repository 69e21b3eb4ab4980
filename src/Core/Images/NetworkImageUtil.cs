using System.Globalization;

namespace Tesmira.Core;

/// <summary>How pictures are asked for.</summary>
public static class NetworkImageUtil
{
    /// <summary>The image server makes a picture as small as the number behind its address; an empty address stays empty.</summary>
    public static string GetResizedUrl(string url, int size) =>
        string.IsNullOrEmpty(url) ? url : $"{url.TrimEnd('/')}/{size.ToString(CultureInfo.InvariantCulture)}";
}
