namespace Tesmira.Features;

/// <summary>Tells the host how downloads go: every tenth of the way, and what went wrong.</summary>
public sealed class DownloadEvents(INativeInterfaceOutput nativeInterfaceOutput, TimeHelper timeHelper)
{
    private const int StepPercent = 10;
    private int _nextPercent;
    private long _startTime;

    /// <summary>The download's size. Only known if the user was asked to confirm it.</summary>
    public long Bytes { get; set; }

    public void Follow(DownloadProgress progress, bool isInLive)
    {
        if (progress.State != DownloadProgressState.Download)
            _nextPercent = 0;
        else if (progress.Progress * 100 >= _nextPercent)
        {
            Log(_nextPercent, isInLive);
            _nextPercent += StepPercent;
        }
    }

    public void Finish(bool isInLive) => Log(100, isInLive);

    public void Fail(string message) => nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeViewItemShowErrorMessage("", message, ""));

    private void Log(int percent, bool isInLive)
    {
        if (percent == 0)
            _startTime = timeHelper.GetUnixTimestamp();
        nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeViewItemAssetDownloadPercent(isInLive, percent, Bytes, _startTime));
    }
}
