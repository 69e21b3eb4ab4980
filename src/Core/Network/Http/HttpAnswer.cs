using System.Net;
using Google.Protobuf;

namespace Tesmira.Core;

/// <summary>What a server sent back. Reading it as something else than it is throws.</summary>
public readonly record struct HttpAnswer(HttpStatusCode Status, string? ContentType, byte[] Body)
{
    public string Text => new StreamReader(new MemoryStream(Body)).ReadToEnd();

    /// <summary>The answer as JSON, or as it is when a text is asked for.</summary>
    public T ReadJson<T>()
    {
        var text = Text;
        if (typeof(T) == typeof(string))
            return (T)(object)text;
        // Only a caller that asks for no record in particular can do without one.
        if (text == "" && typeof(T) == typeof(object))
            return (T)new object();
        return ServerJson.Read<T>(text) ?? throw new FormatException("The answer holds no record.");
    }

    /// <summary>The answer as a message. A server that does not answer with one is taken at its word.</summary>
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
