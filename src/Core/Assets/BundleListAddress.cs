namespace Tesmira.Core;

/// <summary>The address of a bundle list, in the form "https://host/IDENTITY/Android/VERSION/IDENTITY.json".</summary>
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

    /// <summary>The address of the list of bundles that must be downloaded before the first window opens.</summary>
    public static string PreDownloadOf(string url) => url[..url.LastIndexOf('/')] + "/pre_download.json";
}
