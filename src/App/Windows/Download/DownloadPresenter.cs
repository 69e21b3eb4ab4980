namespace Tesmira.Features;

/// <summary>The window that brings the content up to date before any other opens.</summary>
public sealed class DownloadPresenter : AbstractPresenter;
