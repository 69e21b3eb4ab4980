namespace Tesmira.Fishing;

/// <summary>
/// A request that must take effect only once, such as a purchase. It keeps its id when it is sent again, and the server then only repeats its
/// answer, so that a lost reply costs nothing.
/// </summary>
public abstract record IdempotentRequest(string Path) : PostRequest(Path)
{
    private readonly string _id = Guid.NewGuid().ToString("N");

    public override IEnumerable<(string Name, string Value)> GetHeaders() => [("x-pumlo-request-id", _id)];
}

/// <summary>An endpoint of the fishing server. Its mock response is an empty success, unless the endpoint has its own.</summary>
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
