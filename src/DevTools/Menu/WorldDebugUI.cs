using Tesmira.Worlds;

namespace Tesmira.DevTools;

/// <summary>What the objects of a world have logged since this panel was first shown.</summary>
public sealed class WorldDebugUI : LiveRolePanel
{
    private const int LogCount = 13;

    protected override void Build()
    {
        base.Build();
        Title.Text = Text("show_world_debug_window");
        var textLog = new DebugTextLog(Content.AddColumn("Log"), LogCount);
        WorldDebugLog.OnLog.Subscribe(line => textLog.AddText(Masked(line), Color.Black)).AddTo(this);
    }
}
