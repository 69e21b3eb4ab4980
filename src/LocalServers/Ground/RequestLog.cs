using System.Diagnostics;

namespace Tesmira.LocalServers;

/// <summary>One readable line for each request.</summary>
internal static class RequestLog
{
    public static async Task WriteAsync(HttpContext context, RequestDelegate next)
    {
        var start = Stopwatch.GetTimestamp();
        var result = "";
        try
        {
            await next(context);
            result = context.RequestAborted.IsCancellationRequested ? "broken off" : context.Response.StatusCode.ToString();
        }
        catch (Exception error) when (error is not OperationCanceledException || !context.RequestAborted.IsCancellationRequested)
        {
            result = "500 " + error;
            if (!context.Response.HasStarted)
                await Gateway.Error(StatusCodes.Status500InternalServerError, ErrorCode.Fault, "The server made a mistake.").ExecuteAsync(context);
        }
        catch (OperationCanceledException)
        {
            result = "broken off";
        }
        finally
        {
            var user = context.Items[typeof(User)] is User known ? known.Name : "-";
            var milliseconds = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            Console.WriteLine(
                $"{DateTime.Now:HH:mm:ss} {user, -8} {context.Request.Method, -4} {context.Request.Path.ToUriComponent()} {result} {milliseconds:0} ms"
            );
        }
    }
}
