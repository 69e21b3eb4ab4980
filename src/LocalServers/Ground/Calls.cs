using System.Collections;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;
using Google.Protobuf;
using Microsoft.AspNetCore.Http.Features;

namespace Tesmira.LocalServers;

/// <summary>Calls that carry JSON or a message.</summary>
internal static class Calls
{
    /// <summary>Names such as "base_body". A field that is missing, duplicated or of another type is refused.</summary>
    public static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.SnakeCaseLower,
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
        AllowDuplicateProperties = false,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { RefuseNullsInLists, NameInCamelCase } },
    };

    /// <summary>Keeps large uploads out of the system's temporary folder, which may be full. <see cref="RequestBodies"/> limits them.</summary>
    private static readonly FormOptions InMemory = new() { MemoryBufferThreshold = int.MaxValue };

    /// <summary>Maps a call with a JSON body. The function receives the calling user and the body.</summary>
    public static RouteHandlerBuilder MapCall<T>(this IEndpointRouteBuilder routes, string path, Func<User, T, IResult> handler) =>
        routes.MapCall<T>(path, (_, user, body) => handler(user, body));

    /// <summary>Maps a call with a JSON body whose response also depends on the request's headers.</summary>
    public static RouteHandlerBuilder MapCall<T>(this IEndpointRouteBuilder routes, string path, Func<HttpContext, User, T, IResult> handler) =>
        routes.MapCall<T>(path, (context, user, body) => Task.FromResult(handler(context, user, body)));

    /// <summary>Maps a call with a JSON body that has to wait for something.</summary>
    public static RouteHandlerBuilder MapCall<T>(this IEndpointRouteBuilder routes, string path, Func<HttpContext, User, T, Task<IResult>> handler) =>
        routes
            .MapPost(
                path,
                (Delegate)(async (HttpContext context) => await handler(context, Gateway.CurrentUser(context), await ReadAsync<T>(context)))
            )
            .WithMetadata(new JsonBody(typeof(T)));

    /// <summary>Maps a call whose body is a protocol buffer. The function receives the calling user and the message.</summary>
    public static RouteHandlerBuilder MapMessage<T>(this IEndpointRouteBuilder routes, string path, Func<User, T, IResult> handler)
        where T : IMessage, new() => routes.MapMessage<T>(path, (_, user, body) => handler(user, body));

    /// <inheritdoc cref="MapMessage{T}(IEndpointRouteBuilder, string, Func{User, T, IResult})"/>
    public static RouteHandlerBuilder MapMessage<T>(this IEndpointRouteBuilder routes, string path, Func<HttpContext, User, T, IResult> handler)
        where T : IMessage, new() =>
        routes.MapPost(
            path,
            (Delegate)(async (HttpContext context) => handler(context, Gateway.CurrentUser(context), await ReadMessageAsync<T>(context)))
        );

    /// <summary>Allows a call, or a group of them, only in sessions that were begun with --debug.</summary>
    public static T DebugOnly<T>(this T route)
        where T : IEndpointConventionBuilder => route.AddEndpointFilter(Gateway.CheckDebugAsync);

    /// <summary>The fields and files of an upload.</summary>
    public static async Task<IFormCollection> ReadFormAsync(HttpContext context)
    {
        try
        {
            return context.Request.HasFormContentType ? await context.Request.ReadFormAsync(InMemory, context.RequestAborted) : FormCollection.Empty;
        }
        catch (IOException error) when (error is not BadHttpRequestException)
        {
            throw new RefusedException(ErrorCode.NotUnderstood, error.Message);
        }
    }

    private static async Task<T> ReadMessageAsync<T>(HttpContext context)
        where T : IMessage, new()
    {
        var body = new MemoryStream();
        var message = new T();
        await context.Request.Body.CopyToAsync(body, context.RequestAborted);
        try
        {
            message.MergeFrom(body.ToArray());
            return message;
        }
        catch (InvalidProtocolBufferException error)
        {
            throw new RefusedException(ErrorCode.NotUnderstood, error.Message);
        }
    }

    /// <summary>The serializer's own check of nulls does not look into lists.</summary>
    private static void RefuseNullsInLists(JsonTypeInfo type)
    {
        if (type.Kind == JsonTypeInfoKind.Enumerable)
            type.OnDeserialized = list =>
            {
                if (((IEnumerable)list).Cast<object?>().Contains(null))
                    throw new JsonException("A list holds null.");
            };
    }

    private static void NameInCamelCase(JsonTypeInfo type)
    {
        if (!type.Type.IsDefined(typeof(CamelCaseAttribute), inherit: false))
            return;
        type.NumberHandling = JsonNumberHandling.AllowReadingFromString;
        foreach (var property in type.Properties)
            property.Name = JsonNamingPolicy.CamelCase.ConvertName(((MemberInfo)property.AttributeProvider!).Name);
    }

    public static async Task<T> ReadAsync<T>(HttpContext context)
    {
        try
        {
            return await JsonSerializer.DeserializeAsync<T>(context.Request.Body, Format, context.RequestAborted)
                ?? throw new JsonException("Nothing is asked.");
        }
        catch (JsonException error)
        {
            throw new RefusedException(ErrorCode.NotUnderstood, error.Message);
        }
    }
}

/// <summary>A body with names such as "mediaId", whose numbers may be sent as strings.</summary>
[AttributeUsage(AttributeTargets.Class)]
internal sealed class CamelCaseAttribute : Attribute;

/// <summary>Metadata of a route: the type of its JSON body, so that a test can generate one.</summary>
internal sealed record JsonBody(Type Type);
