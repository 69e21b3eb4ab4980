namespace Tesmira.LocalServers;

/// <summary>
/// Limits the memory that request bodies take. Each route has a maximum size, and each user a share for all bodies that are being received. A request
/// that is refused before its body is read, such as one without a session, doesn't count.
/// </summary>
internal sealed class RequestBodies
{
    /// <summary>Routes that need more call <see cref="RequestBodyExtensions.TakesUpTo"/>.</summary>
    private const int DefaultMaxBytes = 1 << 20;

    /// <summary>What one user can send at a time: two of the largest files.</summary>
    private const int MaxBytesPerUser = 32 << 20;

    /// <summary>Each body counts for this much at least, which bounds their number too.</summary>
    private const int MinCountedBytes = 256 << 10;

    private readonly Lock _lock = new();

    /// <summary>The bytes that are being received, by user or other owner. Unknown callers have one share for each route.</summary>
    private readonly Dictionary<object, long> _receiving = [];

    /// <summary>Counts the body of this request for an owner who is not a user.</summary>
    public static void CountFor(HttpContext context, string owner) => context.Items[typeof(RequestBodies)] = owner;

    /// <summary>Middleware that applies the limits. When a body can't be received, it responds with the reason, for every route.</summary>
    public async Task LimitAsync(HttpContext context, RequestDelegate next)
    {
        (object Owner, long Bytes)? counted = null;
        var maxBytes = context.GetEndpoint()?.Metadata.GetMetadata<MaxBodySize>()?.Bytes ?? DefaultMaxBytes;
        context.Request.Body = new LimitedBody(context.Request.Body, maxBytes, () => counted = Take(context, maxBytes));
        try
        {
            await next(context);
        }
        catch (BadHttpRequestException refused) when (!context.Response.HasStarted)
        {
            await Gateway.Error(refused.StatusCode, ErrorCode.NotUnderstood, refused.Message).ExecuteAsync(context);
        }
        finally
        {
            if (counted is var (owner, bytes))
                Change(owner, -bytes);
        }
    }

    private (object Owner, long Bytes) Take(HttpContext context, int maxBytes)
    {
        // Without a declared length it may become as long as the route allows.
        var length = context.Request.ContentLength ?? maxBytes;
        if (length > maxBytes)
            throw TooLarge();
        var bytes = Math.Max(length, MinCountedBytes);
        var owner = (context.Items[typeof(User)] as User)?.Id ?? context.Items[typeof(RequestBodies)] ?? context.GetEndpoint() ?? (object)"";
        Change(owner, bytes);
        return (owner, bytes);
    }

    private void Change(object owner, long bytes)
    {
        lock (_lock)
        {
            var receiving = _receiving.GetValueOrDefault(owner) + bytes;
            if (receiving > MaxBytesPerUser)
                throw new BadHttpRequestException("Too much is under way already.", StatusCodes.Status429TooManyRequests);
            if (receiving == 0)
                _receiving.Remove(owner);
            else
                _receiving[owner] = receiving;
        }
    }

    private static BadHttpRequestException TooLarge() => new("This is too large.", StatusCodes.Status413PayloadTooLarge);

    /// <summary>Passes the body on, up to the length that its route allows.</summary>
    /// <param name="body">The request's original body.</param>
    /// <param name="maxBytes">In bytes.</param>
    /// <param name="begin">Called before the first read.</param>
    private sealed class LimitedBody(Stream body, int maxBytes, Action begin) : Stream
    {
        private bool _hasStarted;
        private long _length;

        public override bool CanRead => true;
        public override bool CanSeek => false;
        public override bool CanWrite => false;
        public override long Length => throw new NotSupportedException();

        public override long Position
        {
            get => throw new NotSupportedException();
            set => throw new NotSupportedException();
        }

        public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellationToken = default)
        {
            if (!_hasStarted)
                begin();
            _hasStarted = true;
            try
            {
                var read = await body.ReadAsync(buffer, cancellationToken);
                _length += read;
                return _length <= maxBytes ? read : throw TooLarge();
            }
            catch (IOException error) when (error.InnerException is OverflowException)
            {
                // What Kestrel throws for a chunk that is longer than it can count.
                throw TooLarge();
            }
        }

        public override Task<int> ReadAsync(byte[] buffer, int offset, int count, CancellationToken cancellationToken) =>
            ReadAsync(buffer.AsMemory(offset, count), cancellationToken).AsTask();

        public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();

        public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();

        public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();

        public override void SetLength(long value) => throw new NotSupportedException();

        public override void Flush() { }
    }
}

internal static class RequestBodyExtensions
{
    /// <summary>The headers and boundaries around a file in a form.</summary>
    private const int MaxFormOverhead = 64 << 10;

    /// <summary>Lets a route take this many bytes, alone or as a file in a form.</summary>
    public static T TakesUpTo<T>(this T route, int maxBytes)
        where T : IEndpointConventionBuilder => route.WithMetadata(new MaxBodySize(maxBytes + MaxFormOverhead));
}

internal sealed record MaxBodySize(int Bytes);
