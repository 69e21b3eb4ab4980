namespace Tesmira.Core;

/// <summary>Where an error comes from; None is no error.</summary>
public enum ErrorType
{
    None,
    Server,
    GameLib,
    Client,
}

/// <summary>What the user sees of an error.</summary>
public enum ShowType
{
    LogOnly,
    Code,
    Message,
    CodeAndMessage,
}

/// <summary>What an error forces the program to do.</summary>
public enum ActionType
{
    None,
    Maintenance,
    ForceUpdate,
    ForceAssetUpdate,
    ForceStop,
    RequireApproveAgreement,
    CloseByNoSession,
}

/// <summary>Any failure of the program, from a server, the network or itself. The default value is no error.</summary>
public readonly record struct PumloError
{
    public ErrorType Type { get; init; }

    /// <summary>One of <see cref="ClientErrorCode"/>, or the server's packed code.</summary>
    public uint Code { get; init; }

    /// <summary>For the user, in their language.</summary>
    public string? Message { get; init; }

    /// <summary>For developers.</summary>
    public string? DebugLog { get; init; }

    /// <summary>0 if there was no response.</summary>
    public int HttpStatusCode { get; init; }
    public ShowType ShowType { get; init; }
    public ActionType ActionType { get; init; }
    public ErrorHint ErrorHint { get; init; }

    public bool IsValid => Type != ErrorType.None;

    /// <summary>The server has nothing at this address.</summary>
    public bool IsMissing => HttpStatusCode is 404 or 410;
    public bool IsServerError => Type == ErrorType.Server;

    /// <summary>Whether a retry is pointless. An error inside the server (500 and above) may be gone the next time.</summary>
    public bool IsRefusal => IsServerError && HttpStatusCode < 500;

    /// <summary>The code as users and support read it, for example C8001.</summary>
    public string GetCodeWithPrefix() =>
        Type switch
        {
            ErrorType.Server => "S",
            ErrorType.GameLib => "L",
            ErrorType.Client => "C",
            _ => "N",
        } + Code;

    public string ToDebugString() => $"{GetCodeWithPrefix()} {DebugLog}";

    public override string ToString() => ToDebugString();
}
