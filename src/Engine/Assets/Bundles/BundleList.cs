namespace Engine;

/// <summary>Where a bundle list comes from. The address is a folder or a web address, below which lists and bundles lie.</summary>
public sealed record BundleSource(string Identity, Uri Address, string Version)
{
    internal Uri List => Below($"{Identity}/Android/{Version}/{Identity}.json");

    internal Uri Bundle(BundleInfo bundle) => Below($"{Identity}/{bundle.Hash}.zip");

    private Uri Below(string path) => new(Address.AbsoluteUri.TrimEnd('/') + "/" + path);
}

public sealed record BundleList(string Identity, string Target, string Version, IReadOnlyList<BundleInfo> Bundles);

/// <param name="Crc">CRC-32 of the zip.</param>
/// <param name="Hash">Names the zip; the beginning of its SHA-256 in hexadecimal digits.</param>
/// <param name="Size">Of the zip, in bytes.</param>
public sealed record BundleInfo(string Name, IReadOnlyList<string> Assets, IReadOnlyList<string> DependsOn, uint Crc, string Hash, long Size);

public readonly record struct BundleProgress(string BundleName, bool Finished, double Fraction);
