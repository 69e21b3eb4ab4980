using System.Diagnostics;
using Tesmira.Avatars;

namespace Benchmarks;

/// <summary>How long it takes to make a VRM file of the avatar at Home: first as the partner wants it, then reduced in every way.</summary>
public sealed class VrmExport : Home
{
    public override string Measure()
    {
        using var app = TestApp.Start(Options!);
        SetUp();
        var lightweight = ExportOption.ReductionLightweight;
        lightweight.ReductionOption = new ReductionOption { MeshReductionQuality = 0.4f };
        return $"{Name}: for the partner {Export(ExportOption.SpecifyForCluster)}; reduced {Export(lightweight)}";
    }

    private static string Export(ExportOption option)
    {
        var clock = Stopwatch.StartNew();
        var worked = Environment.CpuUsage.TotalTime;
        var export = new AvatarVrmExporter(App.Scene.Get<CharacterView>()!.Owner, "avatar").ExportCore(option, default);
        while (!export.IsCompleted)
        {
            AppHost.Current.Step();
            Thread.Sleep(1);
        }
        return $"{clock.Elapsed.TotalSeconds:0.0} s, work {(Environment.CpuUsage.TotalTime - worked).TotalSeconds:0.0} s, {export.Result.Length / 1e6:0.0} MB";
    }
}
