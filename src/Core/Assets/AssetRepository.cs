namespace Tesmira.Core;

/// <summary>What was downloaded, as a whole.</summary>
public sealed class AssetRepository
{
    /// <summary>Removes all downloaded lists and bundles.</summary>
    public async Task<APIResponse> ClearCacheAsync(CancellationToken cancellationToken)
    {
        try
        {
            await App.Bundles.ClearAsync(cancellationToken);
            return APIResponse.Success;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            var text = Localizer.GetString(Label.AssetFailAssetClear);
            return APIResponse.FromError(ErrorHandler.MakePumloError(ClientErrorCode.AssetClearError, text, error.Message, ShowType.Message));
        }
    }
}
