namespace Tesmira.Core;

/// <summary>Codes of errors that occur in this program, not on a server.</summary>
public static class ClientErrorCode
{
    public const uint Chat = 1001;
    public const uint ChatConnect = 1002;
    public const uint ChatConnectOnClose = 1003;
    public const uint LineInitial = 2001;
    public const uint LineResult = 2002;
    public const uint LineCancel = 2003;
    public const uint PreferenceRead = 3001;
    public const uint FileRead = 3101;
    public const uint CreateTwitterRetry = 4001;
    public const uint LoginTwitterRetry = 4002;
    public const uint NeedAccountRegister = 4101;
    public const uint CreateLineRetry = 5001;
    public const uint LoginLineRetry = 5002;
    public const uint TwitterAuthorize = 6001;
    public const uint TwitterCancel = 6002;

    /// <summary>A response that is empty or cannot be read.</summary>
    public const uint JsonParseError = 7001;

    /// <summary>No response at all.</summary>
    public const uint NetworkError = 8001;
    public const uint RequestEntityTooLarge = 8101;
    public const uint StreamingError = 9001;
    public const uint CaptureScreenError = 10001;
    public const uint CaptureNoAudioError = 10002;
    public const uint DecryptError = 11001;

    /// <summary>The live was ended while its owner was on air.</summary>
    public const uint LiveOverEndTime = 12001;
    public const uint LiveCapture = 12002;
    public const uint LiveInterrupt = 12003;
    public const uint LiveCapturedVideoSampleLow = 12004;
    public const uint LiveCapturedAudioSampleLow = 12005;
    public const uint LiveGiftLoad = 12006;
    public const uint LiveAudioCaptureNotStarted = 12007;
    public const uint LiveInvalidCollabSetting = 12008;
    public const uint LiveInvalidPassword = 12009;
    public const uint LiveNotOnAir = 12010;
    public const uint ContainsNgWord = 13000;
    public const uint AssetClearError = 14001;

    /// <summary>A look that the user wears cannot be shown.</summary>
    public const uint LookBroken = 14101;
    public const uint LiveGameNotSupportedError = 15001;

    /// <summary>A message that came without bytes.</summary>
    public const uint ProtobufParseError = 16001;
}
