import Capacitor
import WebKit

/// Only the app's own page may call the services of the device. The bridge itself doesn't ask which frame calls, and that
/// of the map runs the script of another company.
class MainFrameController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        // Without the guard there must be no bridge.
        guard let bridge = webView?.navigationDelegate as? WebViewDelegationHandler else {
            fatalError("The bridge cannot be guarded.")
        }
        bridge.cleanUp()
        bridge.contentController.add(MainFrameMessages(bridge), name: "bridge")
    }
}

private class MainFrameMessages: NSObject, WKScriptMessageHandler {
    private weak var bridge: WebViewDelegationHandler?

    init(_ bridge: WebViewDelegationHandler) {
        self.bridge = bridge
    }

    func userContentController(_ controller: WKUserContentController, didReceive message: WKScriptMessage) {
        if message.frameInfo.isMainFrame {
            bridge?.userContentController(controller, didReceive: message)
        }
    }
}
