namespace Tesmira.Worlds;

/// <summary>A file with which a world's authors change the world while it runs.</summary>
public interface IWorldSettingsFile
{
    /// <summary>Seconds until the file should be read again. 0 or less keeps the current interval.</summary>
    float PollingSeconds { get; }
}

public static class WorldPollingLimiter
{
    public const float MinIntervalSeconds = 10;
    public const float MaxIntervalSeconds = 600;

    public static float ClampInterval(float seconds) => Math.Clamp(seconds, MinIntervalSeconds, MaxIntervalSeconds);
}

/// <summary>Reads settings files again and again. A missing or faulty one leaves the last good settings in force.</summary>
public sealed class WorldSettingsPoller(IHttpClient httpClient)
{
    private static readonly Dictionary<string, string> NoCache = new()
    {
        ["Cache-Control"] = "max-age=0, no-cache, no-store",
        ["Pragma"] = "no-cache",
    };

    /// <summary>Returns null if the file is missing or doesn't contain such a record.</summary>
    public async Task<T?> FetchAsync<T>(string url, CancellationToken cancel)
        where T : class => (await RequestAsync<T>(url, cancel)).Result;

    /// <summary>Like <see cref="FetchAsync"/>, for callers with long intervals: retries soon after a network or server error.</summary>
    public async Task<T?> FetchWithRetryAsync<T>(string url, CancellationToken cancel)
        where T : class
    {
        while (true)
        {
            var response = await RequestAsync<T>(url, cancel);
            var shouldRetry = !response.Ok && (response.Error.Code == ClientErrorCode.NetworkError || response.Error.HttpStatusCode >= 500);
            if (!shouldRetry)
                return response.Result;
            await App.Frame.Delay(WorldPollingLimiter.MinIntervalSeconds, cancel);
        }
    }

    /// <summary>Fetches and applies the file at once, then repeatedly until it is cancelled.</summary>
    public async Task PollAsync<T>(string url, float intervalSeconds, Action<T> apply, CancellationToken cancel)
        where T : class, IWorldSettingsFile
    {
        while (true)
        {
            var file = await FetchWithRetryAsync<T>(url, cancel);
            cancel.ThrowIfCancellationRequested();
            try
            {
                if (file?.PollingSeconds > 0)
                    intervalSeconds = WorldPollingLimiter.ClampInterval(file.PollingSeconds);
                if (file is not null)
                    apply(file);
            }
            catch (Exception error)
            {
                App.Log.Warning($"{url} cannot be applied: {error.Message}");
            }
            await App.Frame.Delay(intervalSeconds, cancel);
        }
    }

    private Task<APIResponse<T>> RequestAsync<T>(string url, CancellationToken cancel)
        where T : class => httpClient.GetAsync<T>(url, NoCache, null, cancel);
}
