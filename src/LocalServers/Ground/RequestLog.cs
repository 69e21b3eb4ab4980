/*
 * Times each request around the rest of its handling and logs one line when that ends, however it
 * ends. WriteAsync lets IsBrokenOff tell lost connections from real errors, and passes neither on
 * to its caller. The user's name comes from the context items, which Gateway.CheckAsync fills
 * while next runs.
 */
using System.Diagnostics;
using Microsoft.AspNetCore.Connections;

namespace Tesmira.LocalServers;

/// <summary>One readable line for each request.</summary>
internal sealed class RequestLog(ServerOptions options)
{
    private const int MaxPathLength = 200;
    private readonly TextWriter _lines = options.LogFile is { } file ? Open(file) : Console.Out;

    /// <param name="file">Null for the console.</param>
    public static TextWriter Open(string? file) => TextWriter.Synchronized(new LogWriter(file));

    public async Task WriteAsync(HttpContext context, RequestDelegate next)
    {
        var start = Stopwatch.GetTimestamp();
        var result = "";
        try
        {
            await next(context);
            // Handling can return normally although the client has left, so the status code is
            // logged only for requests that weren't aborted.
            result = context.RequestAborted.IsCancellationRequested ? "broken off" : context.Response.StatusCode.ToString();
        }
        catch (Exception error) when (IsBrokenOff(error, context))
        {
            result = "broken off";
            context.Abort();
        }
        catch (Exception error)
        {
            // The whole exception with its stack trace goes to the log, while the client reads
            // only a general sentence.
            result = "500 " + error;
            // A response that has started can't get another status, so then the error is only
            // logged.
            if (!context.Response.HasStarted)
                await Gateway.Error(StatusCodes.Status500InternalServerError, ErrorCode.Fault, "The server made a mistake.").ExecuteAsync(context);
        }
        finally
        {
            var user = context.Items[typeof(User)] is User known ? known.Name : "-";
            var path = context.Request.Path.ToUriComponent();
            if (path.Length > MaxPathLength)
                path = path[..MaxPathLength] + "…";
            var milliseconds = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            _lines.WriteLine($"{DateTime.Now:HH:mm:ss} {user, -8} {context.Request.Method, -4} {path} {result} {milliseconds:0} ms");
        }
    }

    /// <summary>Whether the client disconnected or the servers are stopping, which is no fault of the server.</summary>
    private static bool IsBrokenOff(Exception error, HttpContext context) =>
        error is BadHttpRequestException { StatusCode: StatusCodes.Status400BadRequest } or ConnectionResetException or ConnectionAbortedException
        || (error is OperationCanceledException or IOException && context.RequestAborted.IsCancellationRequested);
}
