namespace Tesmira.Core;

/// <summary>The outcome of a server call without a result.</summary>
public readonly record struct APIResponse(bool Ok, PumloError Error)
{
    public static APIResponse Success => new(true, default);

    public static APIResponse FromError(PumloError error) => new(false, error);

    /// <summary>Adds a result to a success; a failure stays as it is.</summary>
    public APIResponse<T> Select<T>(Func<T> selector) => Ok ? new APIResponse<T>(selector()) : new APIResponse<T>(Error);
}

/// <summary>The result of a server call, or its error. <see cref="Ok"/> is the only test of success.</summary>
public readonly record struct APIResponse<T>
{
    public APIResponse(T result)
    {
        Ok = true;
        Result = result;
    }

    public APIResponse(PumloError error) => Error = error;

    public bool Ok { get; }

    /// <summary>The default value when the call failed.</summary>
    public T Result { get; } = default!;
    public PumloError Error { get; }

    public APIResponse<T2> Select<T2>(Func<T, T2> selector) => Ok ? new APIResponse<T2>(selector(Result)) : new APIResponse<T2>(Error);

    public static implicit operator APIResponse(APIResponse<T> response) => new(response.Ok, response.Error);
}
