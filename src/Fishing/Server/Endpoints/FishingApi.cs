namespace Tesmira.Fishing;

/// <summary>An endpoint of the fishing server. Unless it has a sample of its own, its sample is an empty success.</summary>
public abstract class FishingApi<TRequest, TResponse> : IApi<TRequest, TResponse>
    where TRequest : ApiRequest
    where TResponse : new()
{
    public required TRequest Request { get; init; }

    public virtual TResponse GetMockResponse()
    {
        var response = new TResponse();
        (response as SuccessResponse)?.Success = true;
        return response;
    }
}
