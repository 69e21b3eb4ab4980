namespace Tesmira.Core;

/// <summary>The address of a bundle list, as "https://host/IDENTITY/Android/VERSION/IDENTITY.json".</summary>
internal static class BundleListAddress
{
    private const string Target = "/Android/";

    /// <summary>Where the bundles of the list come from; an <see cref="ArgumentException"/> if the address isn't that of a bundle list.</summary>
    public static BundleSource Read(string url)
    {
        var targetIndex = url.IndexOf(Target, StringComparison.Ordinal);
        var name = targetIndex < 0 ? -1 : url.LastIndexOf('/', targetIndex - 1);
        if (name < 0)
            throw new ArgumentException($"'{url}' is not the address of a bundle list.");
        var identity = url[(name + 1)..targetIndex];
        var version = url[(targetIndex + Target.Length)..];
        var end = version.LastIndexOf('/');
        if (identity == "" || end <= 0)
            throw new ArgumentException($"'{url}' is not the address of a bundle list.");
        return new BundleSource(identity, new Uri(url[..name]), version[..end]);
    }

    /// <summary>The list of the bundles that must be there before the first window.</summary>
    public static string PreDownloadOf(string url) => url[..url.LastIndexOf('/')] + "/pre_download.json";
}
