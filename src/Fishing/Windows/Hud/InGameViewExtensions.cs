namespace Tesmira.Fishing;

/// <summary>Gives the rest of the game access to the open fishing display.</summary>
internal static class InGameViewExtensions
{
    extension(SynchronizedViewManager views)
    {
        /// <summary>Null while it is not open.</summary>
        public InGameView? InGameView => views.GetView<InGameView>() is { Alive: true } view ? view : null;

        /// <summary>Closes all views and removes the blur, so that nothing covers what plays next.</summary>
        public void CloseViewsAndEndBlur()
        {
            views.CloseAllViewRequest();
            VodoCameraEffectUtility.SetCameraEffect(false);
        }
    }
}
