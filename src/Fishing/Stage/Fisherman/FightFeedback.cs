namespace Tesmira.Fishing;

/// <summary>What the player feels of a fight: the device vibrates and the camera shakes.</summary>
public sealed class FightFeedback(StageObjects stage, CutSceneUtility cutScenes, VodoUserConfig config, IDeviceUtil deviceUtil)
{
    private CancellationTokenSource? _vibration;

    public void Vibrate(int milliSeconds, int amplitude)
    {
        if (config.VibrationMode == VibrationMode.VibrationOn)
            deviceUtil.Vibrate(milliSeconds, amplitude);
    }

    /// <param name="pattern">Triples of length, amplitude and pause.</param>
    /// <param name="loopNum">Below 0 it goes on until it is stopped.</param>
    public async Task Vibrate(int[] pattern, int delayMilliSeconds, int loopNum)
    {
        VibrateStop();
        _vibration = new();
        var stop = _vibration.Token;
        await App.Frame.Delay(delayMilliSeconds / 1000f, stop);
        // Without a whole triple there is no pause, and an endless repetition would never yield.
        if (pattern.Length < 3)
            return;
        for (var round = 0; loopNum < 0 || round < Math.Max(1, loopNum); round++)
        {
            for (var i = 0; i + 2 < pattern.Length; i += 3)
            {
                Vibrate(pattern[i], pattern[i + 1]);
                await App.Frame.Delay((pattern[i] + pattern[i + 2]) / 1000f, stop);
            }
        }
    }

    public void VibrateStop() => _vibration?.Cancel();

    /// <summary>The camera alone, without the flash of a strike.</summary>
    public void ShakeLightly() => cutScenes.SetCameraEnable(stage.ShakeCameraNormal);

    public void Shake(bool isBoss)
    {
        cutScenes.SetCameraEnable(isBoss ? stage.ShakeCameraBoss : stage.ShakeCameraNormal);
        (isBoss ? stage.HitEffectBoss : stage.HitEffectNormal).ShowFor(isBoss ? 0.6f : 0.3f, stage.Lifetime).Forget();
    }

    public void ResetCamera()
    {
        if (stage == null)
            return;
        cutScenes.ResetCamera(stage.ShakeCameraBoss);
        cutScenes.ResetCamera(stage.ShakeCameraNormal);
    }
}
