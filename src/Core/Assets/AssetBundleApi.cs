namespace Tesmira.Core;

/// <summary>Asks the gateway where the content lies.</summary>
public sealed class AssetBundleApi(AppGatewayServer appGatewayServer)
{
    private const float MostSeconds = 30;

    /// <summary>The addresses of the bundle lists; the first one counts.</summary>
    public Task<APIResponse<Api.AssetBundleUrlListResponse>> GetBundleListUrlAsync(CancellationToken cancellationToken)
    {
        var uri = appGatewayServer.MakeAppGatewayRequestUri("/api/v2/asset_bundle/url_list");
        return Patience.AskAsync(
            token => appGatewayServer.RequestGetProtobufAsync<Api.AssetBundleUrlListResponse>(uri, token),
            MostSeconds,
            cancellationToken
        );
    }
}
