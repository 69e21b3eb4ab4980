namespace Tesmira.Core;

/// <summary>Asks the gateway where the content lies.</summary>
public sealed class AssetBundleApi(AppGatewayServer appGatewayServer)
{
    /// <summary>The addresses of the bundle lists; only the first one is used.</summary>
    public Task<APIResponse<Api.AssetBundleUrlListResponse>> GetBundleListUrlAsync(CancellationToken cancellationToken)
    {
        var uri = appGatewayServer.MakeAppGatewayRequestUri("/api/v2/asset_bundle/url_list");
        return appGatewayServer.RequestGetProtobufAsync<Api.AssetBundleUrlListResponse>(uri, cancellationToken);
    }
}
