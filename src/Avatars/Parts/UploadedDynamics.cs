using System.Text;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Spring tables that artists have uploaded to try them out. Only development builds load them.</summary>
public sealed class UploadedDynamics(IHttpClient httpClient, IConfiguration configuration, AvatarLoadConfig avatarLoadConfig)
{
    /// <summary>The table of a part, or null when there is none or it cannot be loaded.</summary>
    public async Task<string?> LoadDynamicCsvFromUploader(string partName, CancellationToken cancellationToken)
    {
        if (configuration.Env != DeploymentTarget.Development || avatarLoadConfig.DisableLoadDynamicCsvFromUploader)
            return null;
        var response = await httpClient.GetBinaryAsync(
            $"{configuration.StorageServerUrl}media/avatar_csv/{partName}_Dynamics.csv",
            cancellationToken: cancellationToken
        );
        return response is { Ok: true, Result.Length: > 0 } ? Encoding.UTF8.GetString(response.Result) : null;
    }
}
