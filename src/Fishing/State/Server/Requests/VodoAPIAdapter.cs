using System.Text.Json;

namespace Tesmira.Fishing;

/// <summary>
/// The game's client of the fishing REST server, with one method for each endpoint. A failed request asks the user whether to try again, once for all
/// that fail together; giving up ends the game. A maintenance is reported to the model instead.
/// </summary>
public sealed partial class VodoAPIAdapter(ApiManager apiManager, MaintenanceModel maintenanceModel)
{
    private const float LoadingIndicatorDelaySeconds = 1;
    private const float MinRetryDelaySeconds = 2;
    private const float MaxRetryDelaySeconds = 30;

    /// <summary>Spot lists are requested one at a time, retries included, so that their replies keep their order.</summary>
    private readonly SemaphoreSlim _locationListLock = new(1);
    private readonly Subject<Unit> _stopRequested = new();
    private SharedQuestion? _askToRetry;
    private Action? _connectionFailCallBack;
    private Func<IDisposable>? _showLoadingIndicator;
    private bool _isQuiet;

    /// <summary>The same calls for use in the background: they are retried silently until they succeed or are cancelled.</summary>
    public VodoAPIAdapter Quietly => field ??= new(apiManager, maintenanceModel) { _isQuiet = true };

    /// <summary>A developer call changed so much that the running game has to stop.</summary>
    public Observable<Unit> OnStopMultiGame => _stopRequested;

    /// <summary>Sets what giving up does.</summary>
    public void SetConnectionFailCallBack(Action callBack) => _connectionFailCallBack = callBack;

    /// <summary>Sets how the user is asked after a failure: true tries again. While nobody can be asked, a failure gives up.</summary>
    public void SetRetryPrompt(Func<CancellationToken, Task<bool>> askToRetry) => _askToRetry = new(askToRetry);

    /// <summary>Sets how to show that the game waits for a response that the user wants. Disposing the result hides it.</summary>
    public void SetLoadingIndicator(Func<IDisposable> show) => _showLoadingIndicator = show;

    public void UseTextResponsePreProcessor(ITextResponsePreProcessor processor) => apiManager.UseTextResponsePreProcessor(processor);

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => apiManager.SetErrorFactory(errorFactory);

    public void StopMultiGame() => _stopRequested.OnNext(default);

    private async Task<TResponse> RequestWithErrorHandle<TRequest, TResponse>(IApi<TRequest, TResponse> api, CancellationToken token = default)
        where TRequest : ApiRequest
    {
        for (var failures = 1; ; failures++)
        {
            token.ThrowIfCancellationRequested();
            try
            {
                return await Request(api, token);
            }
            catch (InMaintenanceException unavailable) when (MaintenanceIn(unavailable) is { } maintenance)
            {
                maintenanceModel.UpdateEntity(maintenance);
                throw;
            }
            catch (Exception error)
            {
                token.ThrowIfCancellationRequested();
                if (_isQuiet)
                {
                    App.Log.Info($"{api.GetType().Name} is asked again: {error.Message}");
                    await NetworkUtil.PauseAsync(failures, MinRetryDelaySeconds, MaxRetryDelaySeconds, token);
                    continue;
                }
                if (_askToRetry is not null && await _askToRetry.Ask(token))
                    continue;
                _connectionFailCallBack?.Invoke();
                // The user was told and has chosen to end the game, so this is no longer an error.
                if (_askToRetry is not null)
                    throw new OperationCanceledException("The user has given up.", error);
                throw;
            }
        }
    }

    /// <summary>Null for a server that is merely unavailable: that neither begins nor ends a maintenance.</summary>
    private static EntityMaintenance? MaintenanceIn(InMaintenanceException unavailable)
    {
        try
        {
            return FactoryMaintenance.CreateEntityByResponse(unavailable.RawResponse);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private async Task<TResponse> Request<TRequest, TResponse>(IApi<TRequest, TResponse> api, CancellationToken token)
        where TRequest : ApiRequest
    {
        using var indicator = new SerialDisposable();
        if (_showLoadingIndicator is { } show)
            indicator.Disposable = Observable.Timer(TimeSpan.FromSeconds(LoadingIndicatorDelaySeconds)).Subscribe(_ => indicator.Disposable = show());
        return await apiManager.Request(api, token);
    }
}
