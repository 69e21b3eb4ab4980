using System.Net;
using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>A server's response. Throws when it is read in a format that it doesn't have.</summary>
public readonly record struct HttpResponse(HttpStatusCode Status, string? ContentType, byte[] Body)
{
    public string Text => new StreamReader(new MemoryStream(Body)).ReadToEnd();

    /// <summary>Parses the body as JSON, or returns its text if <typeparamref name="T"/> is string.</summary>
    public T ReadJson<T>()
    {
        var text = Text;
        if (typeof(T) == typeof(string))
            return (T)(object)text;
        // An empty body is only valid for callers that don't use the result and pass object as the type.
        if (text == "" && typeof(T) == typeof(object))
            return (T)new object();
        return ServerJson.Read<T>(text) ?? throw new FormatException("The answer holds no record.");
    }

    /// <summary>Parses the body as a protobuf message, or as JSON if the server sent that instead.</summary>
    public T ReadProtobuf<T>()
        where T : class, IMessage, new() => ContentType == HttpClientExtensions.ProtobufType || Body.Length == 0 ? Parse<T>(Body) : ReadJson<T>();

    internal static T Parse<T>(byte[] bytes)
        where T : class, IMessage, new()
    {
        var message = new T();
        message.MergeFrom(bytes);
        return message;
    }
}
