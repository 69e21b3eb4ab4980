using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>An endpoint of a game's REST server, with its request and a sample of its response.</summary>
public interface IApi<out TRequest, out TResponse>
    where TRequest : ApiRequest
{
    TRequest Request { get; }

    TResponse GetMockResponse();
}

/// <summary>Marks the record of a whole reply.</summary>
public interface IResponse;

public enum RequestType
{
    Get,
    Post,
}

/// <summary>A request. The properties that a derived record adds are its parameters, in their order.</summary>
/// <param name="Path">Below the server's base address, without a slash in front.</param>
/// <param name="Type">The HTTP method.</param>
public abstract record ApiRequest([property: JsonIgnore] string Path, [property: JsonIgnore] RequestType Type)
{
    public JsonObject GetParams() => JsonSerializer.SerializeToNode(this, GetType(), GameJson.Format)!.AsObject();

    /// <summary>Headers in addition to those that every request has.</summary>
    public virtual IEnumerable<(string Name, string Value)> GetHeaders() => [];
}

/// <summary>A request whose parameters go into the query.</summary>
public abstract record GetRequest(string Path) : ApiRequest(Path, RequestType.Get)
{
    /// <summary>Begins with "?", even when there are no parameters.</summary>
    public string ToQueryString() =>
        "?"
        + string.Join('&', GetParams().Select(entry => $"{Uri.EscapeDataString(entry.Key)}={Uri.EscapeDataString(entry.Value?.ToString() ?? "")}"));
}

/// <summary>A request whose parameters go into a JSON body.</summary>
public abstract record PostRequest(string Path) : ApiRequest(Path, RequestType.Post);
