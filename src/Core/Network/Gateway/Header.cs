using System.Globalization;
using System.Runtime.InteropServices;

namespace Tesmira.Core;

/// <summary>The headers of every request to our servers, about the program, the device and the session.</summary>
public sealed class Header(TimeHelper timeHelper, AppDataHolder appDataHolder, IConfiguration configuration)
{
    private const string DefaultAssetBundleVersion = "5.0.0";

    /// <summary>A new dictionary each time; the caller may change it.</summary>
    public Dictionary<string, string> GetHeaders(bool needAuthHeader)
    {
        var headers = GetAnonymousHeaders();
        AddIfNotEmpty(headers, "X-PUMLO-SID", appDataHolder.SessionId);
        AddIfNotEmpty(headers, "X-PUMLO-GID", appDataHolder.Xuid);
        AddIfNotEmpty(headers, "X-PUMLO-DEVICE-KEY", appDataHolder.DeviceKey);
        if (needAuthHeader && appDataHolder.IsPumloLogin)
            headers["Authorization"] = "Bearer " + appDataHolder.SessionToken;
        AddIfNotEmpty(headers, "X-PUMLO-DESTINATION", configuration.HttpHeaderDestination);
        return headers;
    }

    /// <summary>Only the headers that don't identify the user.</summary>
    public Dictionary<string, string> GetAnonymousHeaders() =>
        new Dictionary<string, string>
        {
            ["X-PUMLO-OS"] = "android",
            ["X-PUMLO-OS-VERSION"] = RuntimeInformation.OSDescription,
            ["X-PUMLO-CLIENT-TYPE"] = "broadcaster",
            ["X-PUMLO-CLIENT-VERSION"] = configuration.Version,
            ["X-PUMLO-DEVICE-INFO"] = $"Desktop {RuntimeInformation.OSArchitecture}",
            ["X-PUMLO-TIMESTAMP"] = timeHelper.GetUnixTimestamp().ToString(CultureInfo.InvariantCulture),
            ["X-PUMLO-ASSETBUNDLE-HASH"] = AssetRepository.AssetVersion,
            ["X-PUMLO-ASSETBUNDLE-VERSION"] = configuration.AssetBundleVersion is { Length: > 0 } version ? version : DefaultAssetBundleVersion,
            ["X-PUMLO-AVATAR-LIBRARY-VERSION"] = configuration.Version,
            ["Accept-Language"] = Localizer.GetLanguageString(),
        };

    private static void AddIfNotEmpty(Dictionary<string, string> headers, string name, string value)
    {
        if (value != "")
            headers[name] = value;
    }
}
